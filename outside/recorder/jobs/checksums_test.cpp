/*
 * Checks that sums taken while a recording is read let verify() accept the same disc and find a
 * changed one. takeChecksums() comes first, then the tracks are read to their ends, and only then
 * are the sums used. SoundDisc serves samples from memory, which the cases shift or damage, while
 * DataDisc makes up its blocks by number and can falsify one.
 */
#include "outside/recorder/jobs/checksums.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <random>

#include "outside/recorder/base/failure.h"

namespace tovan::recorder {
namespace {

// Signed, to go with iterator offsets. At four bytes a sample, a block has 588 * 4 = 2352 bytes.
constexpr std::ptrdiff_t kSamplesPerBlock = 588;
using Samples = std::vector<std::uint32_t>;

/// An audio CD with two tracks.
class SoundDisc : public DiscReader {
  public:
    explicit SoundDisc(Samples samples) : samples_(std::move(samples)) {}

    // Track 1 takes blocks 0 to 599, the pause 600 to 609 and track 2 610 to 699: the 700 blocks
    // of music().
    Disc disc() override {
        return {.medium = Medium::cdR,
                .tracks = {{.audio = true, .length = 600},
                           {.audio = true, .start = 610, .length = 90, .pregap = 10}}};
    }
    void read(const Track&, std::uint32_t block, std::span<std::byte> into) override {
        std::memcpy(into.data(), &samples_.at(block * kSamplesPerBlock), into.size());
    }

  private:
    Samples samples_;
};

/// Silence and a steady tone, which fit many shifts, and then noise.
Samples music() {
    Samples samples(700 * kSamplesPerBlock);
    // Seeded by default, so that each call gives the same sound: the sums come from one call, the
    // samples to verify from another.
    std::mt19937 random;
    for (std::size_t i = 20 * kSamplesPerBlock; i < samples.size(); ++i)
        samples[i] = i < 50 * kSamplesPerBlock ? i % 100 : random();
    return samples;
}

Checksums checksumsOf(SoundDisc disc) {
    // Reads from `first` at each call and does not advance, so a track has to be read in one go,
    // as below.
    struct Blocks : BlockSource {
        Blocks(SoundDisc& disc, std::uint32_t first) : disc(disc), first(first) {}
        void read(std::span<std::byte> into) override { disc.read({}, first, into); }
        SoundDisc& disc;
        std::uint32_t first;
    };
    const std::vector<Track> tracks = disc.disc().tracks;
    Recording recording;
    for (const Track& each : tracks)
        recording.tracks.push_back(
            {each, std::make_unique<Blocks>(disc, each.start - each.pregap)});
    const auto checksums = takeChecksums(recording, tracks);
    for (const NewTrack& each : recording.tracks) {
        std::vector<std::byte> all(each.total() * kAudioBlock);
        each.blocks->read(all);
    }
    return *checksums;
}

/// From that sample on, the sound comes so many samples later.
void delay(Samples& samples, std::ptrdiff_t from, std::ptrdiff_t by) {
    // Neither function takes a negative count. The length stays, so what is pushed over an end is
    // lost.
    if (by > 0) std::shift_right(samples.begin() + from, samples.end(), by);
    if (by < 0) std::shift_left(samples.begin() + from, samples.end(), -by);
}

/// Every block holds its number, but for a damaged one.
struct DataDisc : DiscReader {
    static constexpr std::uint32_t kLength = 130 * kChunk + 7;
    static inline const Track kTrack{.length = kLength};

    Disc disc() override { return {.medium = Medium::dvdPlusR, .tracks = {kTrack}}; }
    bool readsInParallel() const override { return true; }
    void read(const Track&, std::uint32_t block, std::span<std::byte> into) override {
        for (; !into.empty(); ++block, into = into.subspan(kDataBlock)) {
            // An empty `damaged` equals no number, and then every block is right.
            const std::uint32_t number = block == damaged ? ~block : block;
            std::memcpy(into.data(), &number, sizeof number);
        }
    }

    std::optional<std::uint32_t> damaged;
};

TEST(Checksums, ThreadsThatShareATrackLeaveNothingOut) {
    struct Blocks : BlockSource {
        void read(std::span<std::byte> into) override {
            DataDisc().read({}, next, into);
            next += static_cast<std::uint32_t>(into.size() / kDataBlock);
        }
        std::uint32_t next = 0;
    };
    constexpr std::uint32_t kLength = DataDisc::kLength;
    Recording recording;
    recording.tracks.push_back({DataDisc::kTrack, std::make_unique<Blocks>()});
    const auto written = takeChecksums(recording, {&DataDisc::kTrack, 1});
    std::array<std::byte, kDataBlock> block{};
    // Read block by block, while verify() may ask for more at once: the sums must not depend on
    // how reads are divided.
    for (std::uint32_t i = 0; i < kLength; ++i) recording.tracks[0].blocks->read(block);

    DataDisc disc;
    Progress progress;
    verify(disc, *written, progress);
    EXPECT_EQ(progress.state().done, kLength);
    // The first block, one on a border between chunks, and the last of the seven left over.
    for (const std::uint32_t damaged : {0u, 64 * kChunk, kLength - 1}) {
        disc.damaged = damaged;
        EXPECT_THROW(verify(disc, *written, progress), Failure) << damaged;
    }
}

TEST(Checksums, SoundMayBeShiftedButNotChanged) {
    // Shifts need not be whole blocks: 667 samples are one block and 79 samples, 1776 are three
    // blocks and 12. The slip moves only what follows block 300, so no single shift fits the whole
    // disc. The clicks change one sample each, the last of them sample 352,799, where track 1
    // ends.
    const struct {
        const char* what;
        void (*change)(Samples&);
        bool same;
    } cases[] = {
        {"as it was", [](Samples&) {}, true},
        {"late", [](Samples& s) { delay(s, 0, 667); }, true},
        {"early", [](Samples& s) { delay(s, 0, -1776); }, true},
        {"a slip", [](Samples& s) { delay(s, 300 * kSamplesPerBlock, 6); }, false},
        {"a click in the silence", [](Samples& s) { s[12 * kSamplesPerBlock] = 1; }, false},
        {"a click between runs", [](Samples& s) { ++s[kChunk * kSamplesPerBlock]; }, false},
        {"a click between tracks", [](Samples& s) { ++s[600 * kSamplesPerBlock - 1]; }, false},
    };
    const Checksums written = checksumsOf(SoundDisc(music()));
    for (const auto& [what, change, same] : cases) {
        Samples samples = music();
        change(samples);
        SoundDisc disc(samples);
        Progress progress;
        Result result = Result::done;
        try {
            verify(disc, written, progress);
        } catch (const Failure& failure) {
            result = failure.result;
        }
        EXPECT_EQ(result, same ? Result::done : Result::different) << what;
    }
}

}  // namespace
}  // namespace tovan::recorder
