/*
 * Runs a SoundReader against simulated units holding 6000 blocks of known samples and compares
 * what it returns with them. `Unit` passes the reader's commands to the virtual `give`, which its
 * subclasses override to shift the sound or spoil a sample. The generators have fixed seeds, so
 * every run meets the same sound and the same errors. A reader from `open` calls back into its
 * unit, which must outlive it.
 */
#include "outside/recorder/drives/sound_reader.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/failure.h"

namespace tovan::recorder {
namespace {

/// One for both channels.
using Samples = std::vector<std::uint32_t>;

constexpr std::uint32_t kBlocks = 6000;
constexpr std::size_t kBlockSamples = kAudioBlock / 4;
constexpr std::size_t kSecond = 44'100;
constexpr std::size_t kSong = 10 * kSecond;

/// As of a drum machine: each repeats to the sample for some seconds.
Samples loops() {
    constexpr std::size_t kPeriods[] = {441, 2756, 5512, 7350, 11'025};
    std::mt19937 random(7);
    Samples sound;
    while (sound.size() < kBlocks * kBlockSamples) {
        Samples loop(kPeriods[random() % std::size(kPeriods)]);
        // Loops longer than 1500 samples end in silence. One of 11'025 is quiet for 9525 samples,
        // about 16 blocks, so the reader's overlap of 5 blocks can be all zeros and would fit
        // anywhere.
        std::generate_n(loop.begin(), std::min<std::size_t>(loop.size(), 1500), std::ref(random));
        const std::size_t end = sound.size() + (3 + random() % 7) * kSecond;
        while (sound.size() < end) sound.insert(sound.end(), loop.begin(), loop.end());
    }
    // The last loops run past the end of the disc and are cut here.
    sound.resize(kBlocks * kBlockSamples);
    return sound;
}

/// Noise, with so much silence before each song.
Samples songs(std::size_t silence) {
    std::mt19937 random(5);
    Samples sound(kBlocks * kBlockSamples);
    for (std::size_t i = 0; i < sound.size(); ++i)
        if (i % kSong >= silence) sound[i] = static_cast<std::uint32_t>(random());
    return sound;
}

/// A unit whose disc has one audio track.
class Unit {
  public:
    explicit Unit(Samples sound) : sound(std::move(sound)) {}
    virtual ~Unit() = default;

    /// All of it, so many blocks at a time.
    Samples read(std::uint32_t chunk, bool slips) {
        SoundReader reader = open(slips);
        Samples all(sound.size());
        for (std::uint32_t block = 0; block < kBlocks; block += chunk) {
            const std::size_t size = std::min(chunk, kBlocks - block) * kBlockSamples;
            const auto part = std::span(all).subspan(block * kBlockSamples, size);
            reader.read(block, std::as_writable_bytes(part), {});
        }
        return all;
    }

    SoundReader open(bool slips = false) {
        const auto readRun = [this](std::uint32_t block, std::span<std::byte> into) {
            Samples run(into.size() / 4);
            give(block, run);
            std::ranges::copy(std::as_bytes(std::span(run)), into.begin());
        };
        Track track;
        track.audio = true;
        track.length = kBlocks;
        return SoundReader(readRun, {track}, slips);
    }

    virtual void give(std::uint32_t block, std::span<std::uint32_t> into) {
        copyFrom(static_cast<std::ptrdiff_t>(block * kBlockSamples), into);
    }

    const Samples sound;

  protected:
    // `begin` is signed because a slip can lead to before the first sample. What lies outside the
    // disc is silence.
    void copyFrom(std::ptrdiff_t begin, std::span<std::uint32_t> into) const {
        for (std::uint32_t& sample : into) {
            const bool isOnDisc = begin >= 0 && begin < std::ssize(sound);
            sample = isOnDisc ? sound[static_cast<std::size_t>(begin)] : 0;
            ++begin;
        }
    }
};

TEST(SoundReader, LeavesSoundThatRepeatsWhereItIs) {
    Unit unit(loops());
    for (const bool slips : {false, true})
        for (const std::uint32_t chunk : {512, 7})
            EXPECT_TRUE(unit.read(chunk, slips) == unit.sound) << slips << " " << chunk;
}

/// Begins beside the block whenever it has to seek, and now and then when it does not.
class SlippingUnit : public Unit {
  public:
    static constexpr int kMost = 400;

    using Unit::Unit;

    void give(std::uint32_t block, std::span<std::uint32_t> into) override {
        // `next_` is 0 until the first command, which therefore never slips: the reader knows no
        // sound yet and has to take that place as the true one.
        const bool seeks = next_ != 0 && block != next_;
        // From -400 to 399 samples, well within the two blocks (1176 samples) that the reader
        // searches either way. The slip lasts until another is drawn, so commands that follow on
        // are shifted alike.
        if (seeks || random_() % 50 == 0) slip_ = static_cast<int>(random_() % (2 * kMost)) - kMost;
        if (next_ == 0) slip_ = 0;
        copyFrom(static_cast<std::ptrdiff_t>(block * kBlockSamples) + slip_, into);
        next_ = block + static_cast<std::uint32_t>(into.size() / kBlockSamples);
    }

  private:
    std::mt19937 random_{3};
    std::uint32_t next_ = 0;
    int slip_ = 0;
};

TEST(SoundReader, PutsRightWhatAnOldUnitGivesBesideItsPlace) {
    for (const std::uint32_t chunk : {512, 7}) {
        SlippingUnit unit(songs(0));
        EXPECT_TRUE(unit.read(chunk, true) == unit.sound) << chunk;
    }
}

TEST(SoundReader, SlipsInSilenceDoNotAddUp) {
    SlippingUnit unit(songs(kSecond));
    const Samples read = unit.read(512, true);
    for (std::size_t song = 0; song < read.size(); song += kSong) {
        const auto begin = unit.sound.begin() + static_cast<std::ptrdiff_t>(song + kSecond);
        // The last 400 samples are left out, since a song that comes late loses them at the end of
        // the disc. That leaves 441'000 - 44'100 - 400 = 396'500 to find.
        const auto length = static_cast<std::ptrdiff_t>(std::min(kSong, read.size() - song) -
                                                        kSecond - SlippingUnit::kMost);
        // The search starts 400 samples early, so a song in its place is found at 400, and 0 to
        // 800 allows a slip either way. A song that is not found gives the end, far beyond 800.
        const auto around = std::span(read).subspan(song + kSecond - SlippingUnit::kMost);
        const auto found = std::search(around.begin(), around.end(), begin, begin + length);
        EXPECT_LE(found - around.begin(), 2 * SlippingUnit::kMost) << "song at " << song;
    }
}

/// Makes up the sound of one block, another each time, and tells nobody.
class ScratchedUnit : public Unit {
  public:
    static constexpr std::uint32_t kScratch = 1000;

    explicit ScratchedUnit(int badReadings) : Unit(songs(0)), badReadings_(badReadings) {}

    void give(std::uint32_t block, std::span<std::uint32_t> into) override {
        Unit::give(block, into);
        // Wraps around when the command begins after the scratch, so `at` counts only together
        // with the test of `block` below.
        const std::size_t at = (kScratch - block) * kBlockSamples;
        // Only commands that cover the scratch use up a bad reading. Starting from 4, the sample
        // is off by 3, 2, 1 and then 0, so no two wrong readings agree.
        if (block <= kScratch && at < into.size() && badReadings_-- > 0) into[at] += badReadings_;
    }

  private:
    int badReadings_;
};

TEST(SoundReader, TakesOnlyWhatItHasReadTwice) {
    for (const bool slips : {false, true}) {
        ScratchedUnit dusty(4);
        EXPECT_TRUE(dusty.read(512, slips) == dusty.sound);

        // More bad readings than the reader has tries, so it never gets two that agree on this
        // block.
        ScratchedUnit scratched(1000);
        SoundReader reader = scratched.open(slips);
        std::vector<std::byte> before(ScratchedUnit::kScratch * kAudioBlock);
        reader.read(0, before, {});
        EXPECT_TRUE(std::ranges::equal(
            before, std::as_bytes(std::span(scratched.sound)).first(before.size())));
        std::vector<std::byte> block(kAudioBlock);
        EXPECT_THROW(reader.read(ScratchedUnit::kScratch, block, {}), Failure);
        // This block lies beyond the end of what the reader holds, so it starts afresh behind the
        // scratch and no longer meets it.
        reader.read(ScratchedUnit::kScratch + 1, block, {});
    }
}

}  // namespace
}  // namespace tovan::recorder
