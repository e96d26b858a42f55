/*
 * Sums up a recording while its blocks are drawn, and later compares a disc with those sums.
 * takeFingerprints() wraps the source of each track and has to come before the first read;
 * verify() needs sums that are complete. Both cut a track into runs of kChunk blocks from the
 * beginning of its pregap, so sum n belongs to run n.
 */
#include "outside/recorder/jobs/fingerprints.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <atomic>
#include <future>

#include "outside/recorder/base/failure.h"
#include "outside/recorder/jobs/track_end.h"

namespace tovan::recorder {

namespace {

struct FreesState {
    void operator()(XXH3_state_t* state) const { XXH3_freeState(state); }
};

// Runs are cut by the bytes gone by, not by the size of the reads: a read of one and a half runs
// gives one full sum and one begun, which the next read goes on with.
class SummedBlocks : public BlockSource {
  public:
    SummedBlocks(std::unique_ptr<BlockSource> blocks, std::size_t size,
                 std::vector<std::uint64_t>& sums)
        : blocks_(std::move(blocks)),
          run_(kChunk * size),
          sums_(sums),
          state_(XXH3_createState()) {}

    void read(std::span<std::byte> into) override {
        blocks_->read(into);
        while (!into.empty()) {
            if (filled_ == 0) {
                XXH3_64bits_reset(state_.get());
                sums_.emplace_back();
            }
            const auto part = into.first(std::min(into.size(), run_ - filled_));
            XXH3_64bits_update(state_.get(), part.data(), part.size());
            // Taking the sum leaves the state as it is, so it is renewed after each part, and a
            // short last run has its sum without any sign of the end.
            sums_.back() = XXH3_64bits_digest(state_.get());
            filled_ = (filled_ + part.size()) % run_;
            into = into.subspan(part.size());
        }
    }

  private:
    std::unique_ptr<BlockSource> blocks_;
    const std::size_t run_;
    std::vector<std::uint64_t>& sums_;
    std::size_t filled_ = 0;
    std::unique_ptr<XXH3_state_t, FreesState> state_;
};

}  // namespace

std::unique_ptr<Fingerprints> takeFingerprints(Recording& recording,
                                               std::span<const Track> placed) {
    auto result = std::make_unique<Fingerprints>();
    // Sized before the sources take references to the sums in it, as growing later could leave
    // those dangling. The result has to live until the last block is read.
    result->tracks.resize(recording.tracks.size());
    for (std::size_t i = 0; i < recording.tracks.size(); ++i) {
        Fingerprints::Of& of = result->tracks[i];
        of.track = placed[i];
        NewTrack& each = recording.tracks[i];
        each.blocks = std::make_unique<SummedBlocks>(std::move(each.blocks),
                                                     blockSize(each.track.audio), of.sums);
    }
    return result;
}

namespace {

/// Two read in turns, so that summing up takes no time of its own.
void verifyTrack(DiscReader& disc, const Fingerprints::Of& expected, Progress& progress) {
    const auto& [track, sums] = expected;
    const std::size_t size = blockSize(track.audio);
    std::atomic<std::size_t> next = 0;
    const auto work = [&] {
        std::vector<std::byte> buffer(kChunk * size);
        for (std::size_t run = next++; run < sums.size(); run = next++) {
            // For a track that starts at 1150 after a pregap of 150, run 0 begins at block 1000.
            const std::uint32_t block =
                track.start - track.pregap + static_cast<std::uint32_t>(run) * kChunk;
            const std::uint32_t count = std::min(kChunk, track.end() - block);
            const std::span blocks(buffer.data(), count * size);
            try {
                readTrack(disc, track, block, blocks);
                if (XXH3_64bits(blocks.data(), blocks.size()) != sums[run])
                    throw Failure(Result::different, "near block " + std::to_string(block));
                progress.advance(count);
            } catch (const Failure&) {
                // Leaves no further run for the other reader, which stops after the one it has in
                // hand.
                next = sums.size();
                throw;
            }
        }
    };
    // A unit reads sound well only from front to back.
    std::future<void> other;
    if (!track.audio) other = std::async(std::launch::async, work);
    // If this throws, the destructor of `other` still waits for the second reader before the
    // variables that both use are gone.
    work();
    if (other.valid()) other.get();
}

}  // namespace

void verify(DiscReader& disc, const Fingerprints& fingerprints, Progress& progress) {
    std::uint64_t total = 0;
    for (const auto& [track, sums] : fingerprints.tracks) total += track.pregap + track.length;
    progress.begin(Stage::verifying, total);
    std::uint32_t number = 0;
    for (const Fingerprints::Of& expected : fingerprints.tracks) {
        progress.setItem(++number);
        verifyTrack(disc, expected, progress);
    }
}

}  // namespace tovan::recorder
