/*
 * Tries usedPlaces() on simulated discs. One gives zeros but for a stretch of data and a stretch
 * that fails to read; a table of such discs tells for each whether a used place should be found.
 * The other fails each read with a result that the search must not swallow.
 */
#include "outside/recorder/data/used_places.h"

#include <gmock/gmock.h>

namespace tovan::recorder {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr std::uint32_t kBdRe = 11'826'176;

struct Stretch {
    std::uint32_t first = 0;
    std::uint32_t end = 0;

    // Both ranges exclude their end, so the default stretch, 0 to 0, meets nothing.
    bool meets(std::uint32_t block, std::size_t blocks) const {
        return block < end && block + blocks > first;
    }
};

/// Zeros, but for one stretch with data and one that cannot be read.
struct PartlyWrittenDisc : DiscReader {
    PartlyWrittenDisc(Stretch data, Stretch unreadable) : data(data), unreadable(unreadable) {}

    Disc disc() override { return {}; }
    void read(const Track&, std::uint32_t block, std::span<std::byte> into) override {
        const std::size_t blocks = into.size() / kDataBlock;
        if (unreadable.meets(block, blocks)) throw Failure::whileReading(Result::readFailed);
        std::ranges::fill(into, std::byte{});
        // Only the last byte is set, so a search that skips the end of the buffer misses it.
        if (data.meets(block, blocks)) into.back() = std::byte{1};
        ++reads;
    }

    const Stretch data;
    const Stretch unreadable;
    int reads = 0;
};

TEST(UsedPlaces, AreFoundWhereverSomethingLies) {
    // In blocks. 40 MB is block 20480, which is 5/4 of 16384 and so one of the places looked at.
    constexpr std::uint32_t kMegabyte = 512;
    const struct {
        const char* what;
        Stretch data;
        Stretch unreadable;
        bool isUsed;
    } cases[] = {
        {"nothing", {}, {}, false},
        {"a boot sector", {0, 1}, {}, true},
        {"256 KB behind zeros", {64, 192}, {}, true},
        {"a partition", {kMegabyte, 3 * kMegabyte}, {}, true},
        {"a file at 40 MB", {40 * kMegabyte, 41 * kMegabyte}, {}, true},
        {"what is left of a film", {3000 * kMegabyte, 8000 * kMegabyte}, {}, true},
        {"the copy of a GPT", {kBdRe - 9, kBdRe}, {}, true},
        {"an anchor of UDF", {kBdRe - 257, kBdRe - 256}, {}, true},
        {"a scratch", {}, {kMegabyte, kMegabyte + 1}, true},
        {"never written", {}, {0, kBdRe}, false},
        {"written only at the beginning", {}, {320, kBdRe}, false},
    };
    for (const auto& each : cases) {
        // The places are 4 before block 64, 18 powers of two from 64 to 8388608, 5/4 of each of
        // these, and 2 near the end: 42 in all.
        PartlyWrittenDisc disc(each.data, each.unreadable);
        EXPECT_EQ(!usedPlaces(disc, kBdRe, 1).empty(), each.isUsed) << each.what;
        // Half of them cost a seek.
        EXPECT_LE(disc.reads, 42);
    }
}

TEST(UsedPlaces, OfADiscThatIsTakenOutAreUnknown) {
    struct : DiscReader {
        Disc disc() override { return {}; }
        void read(const Track&, std::uint32_t, std::span<std::byte>) override {
            throw Failure::whileReading(Result::discGone);
        }
    } disc;
    EXPECT_THROW(usedPlaces(disc, kBdRe), Failure);
}

}  // namespace
}  // namespace tovan::recorder
