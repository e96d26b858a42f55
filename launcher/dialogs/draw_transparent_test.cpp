/*
 * Checks on single pixels that the key colour lets the target show through.
 */
#include "launcher/dialogs/draw_transparent.h"

#include <gmock/gmock.h>

namespace tovan::launcher {
namespace {

TEST(DrawTransparent, TheTransparentColorIsLeftOut) {
    constexpr COLORREF kRed = RGB(255, 0, 0), kGreen = RGB(0, 255, 0), kBlue = RGB(0, 0, 255);
    MemoryDC source(Bitmap::create({2, 1})), target(Bitmap::create({4, 1}));
    source.FillRect({0, 0, 1, 1}, kGreen);
    source.FillRect({1, 0, 2, 1}, kRed);
    target.FillRect({0, 0, 4, 1}, kBlue);
    // Starting at x = 2, the green pixel is skipped and blue stays, while the red one lands on x =
    // 3.
    DrawBitmapTransparent(target, {2, 0, 4, 1}, source.bitmap(), kGreen);
    EXPECT_EQ(target.GetPixel({2, 0}), kBlue);
    EXPECT_EQ(target.GetPixel({3, 0}), kRed);
}

}  // namespace
}  // namespace tovan::launcher
