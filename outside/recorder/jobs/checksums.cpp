#include "outside/recorder/jobs/checksums.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <array>
#include <utility>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/images/raw_block.h"
#include "outside/recorder/jobs/track_end.h"
#include "platform/base/owned.h"
#include "platform/system/share_out.h"

namespace tovan::recorder {

namespace {

/// The sums of blocks that are written a second time take the place of those before.
class SummedBlocks : public BlockSource {
  public:
    SummedBlocks(std::unique_ptr<BlockSource> blocks, std::size_t run, bool mode2,
                 std::vector<std::uint64_t>& sums)
        : blocks_(std::move(blocks)),
          run_(run),
          mode2_(mode2),
          sums_(sums),
          state_(XXH3_createState()) {}

    void read(std::span<std::byte> into) override {
        blocks_->read(into);
        if (mode2_) {
            payload_.assign(into.begin(), into.end());
            clearAllButPayload(payload_);
            into = payload_;
        }
        while (!into.empty()) {
            if (filled_ == 0) {
                XXH3_64bits_reset(state_.get());
                if (++runs_ > sums_.size()) sums_.emplace_back();
            }
            const auto part = into.first(std::min(into.size(), run_ - filled_));
            XXH3_64bits_update(state_.get(), part.data(), part.size());
            sums_[runs_ - 1] = XXH3_64bits_digest(state_.get());
            filled_ = (filled_ + part.size()) % run_;
            into = into.subspan(part.size());
        }
    }

  private:
    std::unique_ptr<BlockSource> blocks_;
    const std::size_t run_;
    const bool mode2_;
    std::vector<std::byte> payload_;
    std::vector<std::uint64_t>& sums_;
    std::size_t runs_ = 0;
    std::size_t filled_ = 0;
    Owned<XXH3_state_t, XXH3_freeState> state_;
};

void takeSums(NewTrack& each, Checksums::Of& of) {
    const std::size_t run = (each.track.audio ? 1 : kChunk) * each.bytesPerBlock();
    each.blocks = std::make_unique<SummedBlocks>(std::move(each.blocks), run, of.mode2, of.sums);
}

}  // namespace

std::unique_ptr<Checksums> takeChecksums(Recording& recording, std::span<const Track> placed) {
    auto result = std::make_unique<Checksums>();
    result->tracks.resize(recording.tracks.size());
    for (std::size_t i = 0; i < recording.tracks.size(); ++i) {
        Checksums::Of& of = result->tracks[i];
        of.track = placed[i];
        of.mode2 = recording.tracks[i].form.mode2;
        takeSums(recording.tracks[i], of);
    }
    if (recording.mended)
        recording.mended = [mended = std::move(recording.mended), &of = result->tracks.back()](
                               std::shared_ptr<DiscReader> disc, const Track& track) {
            std::unique_ptr<Recording> folders = mended(std::move(disc), track);
            if (folders) takeSums(folders->tracks.front(), of);
            return folders;
        };
    return result;
}

namespace {

using Expected = Checksums::Of;

[[noreturn]] void throwDifferent(std::uint32_t block) {
    throw Failure(Result::different, "near block " + std::to_string(block));
}

void verifyChunks(DiscReader& disc, const Expected& expected, std::size_t first, std::size_t chunks,
                  Progress& progress) {
    const auto& [track, sums, mode2] = expected;
    std::vector<std::byte> buffer(kChunk * blockSize(mode2));
    std::uint32_t block = track.start - track.pregap + static_cast<std::uint32_t>(first) * kChunk;
    for (const std::uint64_t sum : std::span(sums).subspan(first, chunks)) {
        const std::uint32_t count = std::min(kChunk, track.end() - block);
        const std::span blocks(buffer.data(), count * blockSize(mode2));
        if (mode2) {
            disc.readRaw(block, blocks);
            clearAllButPayload(blocks);
        } else {
            readTrack(disc, track, block, blocks);
        }
        if (XXH3_64bits(blocks.data(), blocks.size()) != sum) throwDifferent(block);
        progress.advance(count);
        block += count;
    }
}

/// A file is read so fast that the sums take as long again, unless several threads share both.
void verifyData(DiscReader& disc, const Expected& expected, Progress& progress) {
    const std::size_t chunks = expected.sums.size();
    if (!disc.readsInParallel()) return verifyChunks(disc, expected, 0, chunks, progress);
    constexpr std::size_t kStretch = 64;
    shareOut((chunks + kStretch - 1) / kStretch, 1, [&](std::size_t stretch) {
        const std::size_t first = stretch * kStretch;
        verifyChunks(disc, expected, first, std::min(kStretch, chunks - first), progress);
    });
}

/// Units write and read sound shifted by a fixed number of samples, and the two seldom cancel out.
/// This keeps the shifts that fit all blocks so far: many in silence or a steady tone, else one.
class SampleOffset {
  public:
    /// To either side: 2940 samples, more than any unit is known for.
    static constexpr std::size_t kReach = 5;
    static constexpr std::size_t kWindow = (2 * kReach + 1) * kAudioBlock;

    SampleOffset() {
        for (std::size_t at = 0; at + kAudioBlock <= kWindow; at += kSample) fitting_.push_back(at);
    }

    /// Whether a block with this sum is in the window that was read around its place.
    bool finds(std::uint64_t sum, const std::byte* window) {
        const auto differs = [&](std::size_t at) {
            return XXH3_64bits(window + at, kAudioBlock) != sum;
        };
        // Silence that goes on tells nothing new, and trying every shift on it would take minutes.
        const bool silent =
            sum == silence_ && std::all_of(window, window + kWindow,
                                           [](std::byte each) { return each == std::byte{}; });
        if (!silent) std::erase_if(fitting_, differs);
        return !fitting_.empty();
    }

  private:
    static constexpr std::size_t kSample = 4;

    /// In bytes from the window's beginning.
    std::vector<std::size_t> fitting_;
    const std::uint64_t silence_ =
        XXH3_64bits(std::array<std::byte, kAudioBlock>{}.data(), kAudioBlock);
};

/// Audio tracks, which a shift makes reach into their neighbours.
class SoundCheck {
  public:
    void verify(DiscReader& disc, const Expected& expected, Progress& progress) {
        const auto& [track, sums, mode2] = expected;
        const std::uint32_t first = track.start - track.pregap;
        if (std::exchange(end_, track.end()) != first) {
            sound_.clear();
            sums_.clear();
        }
        for (std::uint32_t done = 0; done < sums.size(); done += kChunk) {
            const std::uint32_t count = std::min<std::uint32_t>(kChunk, sums.size() - done);
            sound_.resize(sound_.size() + count * kAudioBlock);
            disc.read(track, first + done, std::span(sound_).last(count * kAudioBlock));
            sums_.insert(sums_.end(), sums.begin() + done, sums.begin() + done + count);
            if (!compare()) throwDifferent(first + done);
            progress.advance(count);
        }
    }

  private:
    /// The blocks that have their neighbours; the last ones stay for the next time.
    bool compare() {
        std::size_t done = 0;
        for (; done * kAudioBlock + SampleOffset::kWindow <= sound_.size(); ++done) {
            if (!offset_.finds(sums_[done + SampleOffset::kReach], &sound_[done * kAudioBlock]))
                return false;
        }
        sound_.erase(sound_.begin(), sound_.begin() + done * kAudioBlock);
        sums_.erase(sums_.begin(), sums_.begin() + done);
        return true;
    }

    SampleOffset offset_;
    std::uint32_t end_ = 0;
    /// What was read, and the sums of what was written to the same blocks.
    std::vector<std::byte> sound_;
    std::vector<std::uint64_t> sums_;
};

/// Where a CD's tracks lie only its table of contents knows: units put gaps between them.
std::vector<Expected> placedOn(const Disc& disc, std::vector<Expected> tracks) {
    if (disc.family() != Family::cd) return tracks;
    if (disc.tracks.size() < tracks.size()) throw Failure(Result::different, "tracks are missing");
    auto found = disc.tracks.end() - std::ssize(tracks);
    for (auto& [track, sums, mode2] : tracks) {
        if (found->audio != track.audio || found->start < track.pregap)
            throwDifferent(found->start);
        track.start = (found++)->start;
    }
    return tracks;
}

}  // namespace

void verify(DiscReader& disc, const Checksums& checksums, Progress& progress) {
    std::uint64_t total = 0;
    for (const auto& [track, sums, mode2] : checksums.tracks) total += track.pregap + track.length;
    progress.begin(Stage::verifying, total);
    SoundCheck sound;
    std::uint32_t number = 0;
    for (const Expected& expected : placedOn(disc.disc(), checksums.tracks)) {
        progress.setItem(++number);
        if (expected.track.audio)
            sound.verify(disc, expected, progress);
        else
            verifyData(disc, expected, progress);
    }
}

}  // namespace tovan::recorder
