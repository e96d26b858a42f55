/*
 * Checks that smallestDiscFor() goes from CD to DVD to BD, and from one layer to two, as the
 * blocks grow in number.
 */
#include "outside/recorder/disc.h"

#include <gtest/gtest.h>

namespace tovan::recorder {
namespace {

TEST(Disc, TheSmallestThatHoldsTheBlocksIsChosen) {
    // The first two cases lie on either side of a limit: 359,849 blocks still fit a CD, one more
    // takes a DVD.
    const struct {
        std::uint32_t blocks;
        Medium medium;
        int layers;
    } cases[] = {{359'849, Medium::cdR, 1},         {359'850, Medium::dvdMinusR, 1},
                 {2'296'000, Medium::dvdMinusR, 1}, {2'298'497, Medium::dvdPlusR, 2},
                 {4'173'825, Medium::bdR, 1},       {30'000'000, Medium::bdR, 2}};
    for (const auto& each : cases) {
        const Disc disc = smallestDiscFor(each.blocks);
        EXPECT_EQ(disc.medium, each.medium) << each.blocks;
        EXPECT_EQ(disc.layers, each.layers) << each.blocks;
        EXPECT_GE(disc.capacity, each.blocks);
    }
}

}  // namespace
}  // namespace tovan::recorder
