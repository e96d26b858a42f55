#include "platform/display/soft_edge.h"

#include <gmock/gmock.h>

namespace tovan::display {
namespace {

TEST(SoftEdge, IsAPixelWideAndKeepsTheBorderOfAMenu) {
    const Region outline = Region::roundRect({0, 0, 100, 60}, {14, 14}).scaledBy(1.5, 1.5);
    const std::vector<EdgePixel> edge = softEdge(outline, {150, 90}, 2);
    const auto opacityAt = [&](POINT at) {
        const auto found = std::ranges::find(edge, at, &EdgePixel::at);
        return found != edge.end() ? found->opacity : outline.contains(at) ? 255 : 0;
    };
    // The border crosses the diagonal here.
    EXPECT_GT(opacityAt({3, 3}), 128);
    EXPECT_EQ(opacityAt({4, 4}), 255);
    EXPECT_EQ(opacityAt({1, 1}), 0);
    EXPECT_EQ(opacityAt({12, 0}), 255);
    EXPECT_LT(opacityAt({6, 0}), 128);
    EXPECT_THAT(softEdge(Region(RECT{0, 0, 150, 90}), {150, 90}, 2), testing::IsEmpty());
}

}  // namespace
}  // namespace tovan::display
