/*
 * Checks how `extentsOf` lays out sounds as tracks: how many blocks each gets, and how many
 * samples it takes from the beginning of the next sound. Each case lists the sounds and both
 * expected results.
 */
#include "outside/recorder/track_marks.h"

#include <gmock/gmock.h>

namespace tovan::recorder {
namespace {

using testing::ElementsAreArray;

TEST(TrackMarks, MoveWhereAShortTrackWouldTearAHole) {
    constexpr std::uint64_t kBlock = kSamplesPerCdFrame;
    struct Case {
        const char* what;
        std::vector<TrackSound> sounds;
        std::vector<std::uint32_t> lengths;
        std::vector<std::uint64_t> ofNext;
    };
    // In the fourth case, 172 blocks need 128 more to make 300. The second sound keeps 222 of its
    // 350 and takes 78 from the third, which keeps 922. In the fifth, the third sound does not go
    // on, so nothing moves and silence fills the first track.
    const Case cases[] = {
        {"a part of a block", {{400 * kBlock + 1}, {400 * kBlock, true}}, {401, 400}, {587, 0}},
        {"an announcement", {{172 * kBlock}, {1000 * kBlock, true}}, {300, 872}, {128 * kBlock, 0}},
        {"before a pause", {{172 * kBlock}, {1000 * kBlock}}, {300, 1000}, {0, 0}},
        {"one that gets too short itself",
         {{172 * kBlock}, {350 * kBlock, true}, {1000 * kBlock, true}},
         {300, 300, 922},
         {128 * kBlock, 78 * kBlock, 0}},
        {"too little sound in all",
         {{172 * kBlock}, {350 * kBlock, true}, {1000 * kBlock}},
         {300, 350, 1000},
         {0, 0, 0}},
        {"each begins with its own sound",
         {{75 * kBlock}, {75 * kBlock, true}, {1000 * kBlock, true}},
         {300, 300, 775},
         {0, 225 * kBlock, 0}},
        {"the last", {{1000 * kBlock}, {172 * kBlock, true}}, {1000, 300}, {0, 0}}};
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        std::vector<std::uint32_t> lengths;
        std::vector<std::uint64_t> ofNext;
        for (const TrackExtent& extent : extentsOf(each.sounds)) {
            lengths.push_back(extent.length);
            ofNext.push_back(extent.ofNext);
        }
        EXPECT_THAT(lengths, ElementsAreArray(each.lengths));
        EXPECT_THAT(ofNext, ElementsAreArray(each.ofNext));
    }
}

}  // namespace
}  // namespace tovan::recorder
