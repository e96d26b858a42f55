#include "platform/display/soft_edge.h"

#include <gmock/gmock.h>

#include <cmath>

namespace tovan::display {
namespace {

TEST(SoftEdge, IsRoundAtEveryScaleAndKeepsTheBorderOfAMenu) {
    constexpr int kRadius = 10;
    const Region round = Region::roundRect({0, 0, 100, 60}, {2 * kRadius, 2 * kRadius});
    for (const double scale : {1.0, 1.5, 2.0, 3.0}) {
        SCOPED_TRACE(scale);
        // No pixel of the corner may stand out from a circle.
        for (const auto& [at, opacity] : softEdge(round, {100, 60}, scale)) {
            if (at.x >= kRadius * scale || at.y >= kRadius * scale) continue;
            const double radius = kRadius * scale;
            const double depth = radius - std::hypot(radius - at.x - 0.5, radius - at.y - 0.5);
            EXPECT_NEAR(opacity, std::clamp(depth + 0.5, 0.0, 1.0) * 255, 80)
                << at.x << ',' << at.y;
        }
    }

    const Region outline = Region::roundRect({0, 0, 100, 60}, {14, 14});
    const std::vector<EdgePixel> edge = softEdge(outline, {100, 60}, 1.5);
    const auto opacityAt = [&](POINT at) {
        const auto found = std::ranges::find(edge, at, &EdgePixel::at);
        return found != edge.end() ? found->opacity : 255;
    };
    // The border crosses the diagonal here.
    EXPECT_GT(opacityAt({3, 3}), 128);
    EXPECT_EQ(opacityAt({4, 4}), 255);
    EXPECT_EQ(opacityAt({1, 1}), 0);
    EXPECT_EQ(opacityAt({12, 0}), 255);
    EXPECT_LT(opacityAt({6, 0}), 128);
    EXPECT_THAT(softEdge(Region(RECT{0, 0, 100, 60}), {100, 60}, 2), testing::IsEmpty());
}

}  // namespace
}  // namespace tovan::display
