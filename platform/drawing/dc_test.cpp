/*
 * Checks painting by reading the pixels back from MemoryDC surfaces: clipping and saved state,
 * inversions, copying, blending, a fractional scale, several threads and a DC without a bitmap.
 * Grounds of a known colour let exact positions and values be expected. The screen's scale
 * outlives a single test, so AtScale sets it to 1 again at the end of its scope.
 */
#include "platform/drawing/dc.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <thread>

#include "platform/drawing/scale.h"

namespace tovan {
namespace {

constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);
constexpr COLORREF kWhite = RGB(255, 255, 255);

/// Scales back when the test is over.
struct AtScale {
    explicit AtScale(double scale) { setScreenScale(scale); }
    ~AtScale() { setScreenScale(1); }
};

std::vector<DWORD> pixelsOf(const MemoryDC& dc) {
    const auto pixels = dc.bitmap().pixels();
    return {pixels.begin(), pixels.end()};
}

/// Where anything but the colour stands.
RECT painted(const MemoryDC& dc, COLORREF ground) {
    return dc.bitmap().regionWithout(ground, 0).bounds();
}

TEST(Lines, NeedNoSurface) {
    MemoryDC dc(SIZE{200, 40000});
    // The rest is only worth running if this size really yields no bitmap; the slanting line must
    // then return without a surface.
    ASSERT_FALSE(dc.bitmap());
    dc.Line({0, 0}, {30, 40});
}

TEST(DC, PaintsInsideItsClippingAndGivesItsStateBack) {
    MemoryDC dc(SIZE{20, 20});
    dc.FillRect({0, 0, 20, 20}, kWhite);
    {
        const auto saved = dc.save();
        dc.OffsetOrigin({5, 5});
        dc.IntersectClipRect({0, 0, 10, 10});
        dc.ExcludeClipRect({0, 0, 4, 4});
        dc.SetTextColor(kRed);
        // Excluding a corner leaves the bounds as they were, and the box is counted from the moved
        // origin.
        EXPECT_EQ(dc.GetClipBox(), (RECT{0, 0, 10, 10}));
        dc.FillRect({-100, -100, 100, 100}, kBlue);
        dc.RoundRect({-100, -100, 100, 100}, {4, 4});
    }
    EXPECT_EQ(dc.textColor(), RGB(0, 0, 0));
    EXPECT_EQ(dc.GetClipBox(), (RECT{0, 0, 20, 20}));
    EXPECT_EQ(painted(dc, kWhite), (RECT{5, 5, 15, 15}));
    // The excluded square covers 5 to 8 on the surface, so (8, 8) is its last white pixel and (9,
    // 9) the first blue one.
    EXPECT_EQ(dc.GetPixel({8, 8}), kWhite);
    EXPECT_EQ(dc.GetPixel({9, 9}), kBlue);
    EXPECT_EQ(DC::find(dc.handle()), &dc);
}

TEST(DC, WhatInvertsIsGoneTheSecondTime) {
    MemoryDC dc(SIZE{64, 64});
    // The green value wraps around in a byte, so its highest bit is set in some rows and clear in
    // others. That takes DrawFocusRect through both of its pairs of colours.
    for (LONG i = 0; i < 64; ++i)
        dc.FillRect({0, i, 64, i + 1},
                    RGB(static_cast<BYTE>(i * 4), static_cast<BYTE>(i * 37), 90));
    const auto before = pixelsOf(dc);
    const std::function<void()> inversions[] = {
        [&] {
            dc.DrawFocusRect({3, 3, 60, 60});
        },
        [&] {
            // Too small for an interior with lines of 2, so the whole rectangle is marked.
            dc.DrawFocusRect({10, 10, 13, 12});
        },
        [&] {
            dc.InvertRect({0, 0, 30, 30}, Brush(RGB(255, 255, 255)));
        },
        [&] {
            dc.InvertRect({20, 20, 50, 50}, Brush::halftone());
        },
    };
    for (const auto& invert : inversions) {
        invert();
        // Without this an inversion that does nothing would pass.
        EXPECT_NE(pixelsOf(dc), before);
        invert();
        EXPECT_EQ(pixelsOf(dc), before);
    }
}

TEST(DC, CopiesPixelsExactly) {
    const Bitmap picture = Bitmap::create({2, 1});
    picture.pixels()[0] = withAlpha(kRed);
    picture.pixels()[1] = withAlpha(kBlue);
    const MemoryDC source(picture);
    MemoryDC dc(SIZE{8, 2});

    // Each source pixel becomes three columns and two rows: red in columns 0 to 2, blue in 3 to 5.
    dc.StretchBlt({0, 0, 6, 2}, source, {0, 0, 2, 1});
    EXPECT_EQ(dc.GetPixel({2, 1}), kRed);
    EXPECT_EQ(dc.GetPixel({3, 0}), kBlue);

    // Scrolling within one surface, in both directions.
    dc.BitBlt({1, 0, 8, 2}, dc, {0, 0});
    // Red now stands in columns 1 to 3. Copying in place from left to right would have spread
    // column 0 over the whole row.
    EXPECT_EQ(dc.GetPixel({3, 0}), kRed);
    EXPECT_EQ(dc.GetPixel({4, 0}), kBlue);
    dc.BitBlt({0, 0, 7, 2}, dc, {1, 0});
    EXPECT_EQ(dc.GetPixel({2, 0}), kRed);
    EXPECT_EQ(dc.GetPixel({3, 0}), kBlue);

    dc.BitBlt({0, 0, 2, 1}, source, {0, 0}, RasterOp::invert);
    // Red with red cancels out to black, while red with blue gives both. The and_ that follows
    // keeps only the blue of that.
    EXPECT_EQ(dc.GetPixel({0, 0}), RGB(0, 0, 0));
    EXPECT_EQ(dc.GetPixel({1, 0}), RGB(255, 0, 255));
    dc.BitBlt({0, 0, 2, 1}, source, {0, 0}, RasterOp::and_);
    EXPECT_EQ(dc.GetPixel({1, 0}), kBlue);

    // What the source does not have stays as it is.
    dc.FillRect({0, 0, 8, 2}, kWhite);
    // From column 1 on the source has a single pixel, so seven of the eight columns and the second
    // row are left out.
    dc.BitBlt({0, 0, 8, 2}, source, {1, 0});
    EXPECT_EQ(painted(dc, kWhite), (RECT{0, 0, 1, 1}));
}

TEST(DC, BlendsByPixelAndAsAWhole) {
    const Bitmap picture = Bitmap::create({1, 1});
    picture.pixels()[0] = 0x80800000;  // half of red, premultiplied
    const MemoryDC source(picture);
    const auto blended = [&](BYTE alpha, bool perPixel) {
        MemoryDC dc(SIZE{1, 1});
        dc.FillRect({0, 0, 1, 1}, kWhite);
        dc.AlphaBlend({0, 0, 1, 1}, source, {0, 0, 1, 1}, alpha, perPixel);
        // The surface has to stay opaque whatever is laid over it.
        EXPECT_EQ(dc.bitmap().pixels()[0] >> 24, 255u);
        return dc.GetPixel({0, 0});
    };
    // Half of the white remains, 127 in each channel, and the premultiplied 128 of red is added to
    // it.
    EXPECT_EQ(blended(255, true), RGB(255, 127, 127));
    EXPECT_EQ(blended(255, false), RGB(128, 0, 0));
    EXPECT_EQ(blended(0, true), kWhite);
    // Half the opacity of a half transparent pixel covers a quarter, and 255 * 0.75 is about 191.
    // In the next line red is halfway between 128 and 255, which comes to the same.
    EXPECT_NEAR(GetGValue(blended(128, true)), 191, 1);
    EXPECT_NEAR(GetRValue(blended(128, false)), 191, 1);
}

TEST(DC, LeavesNoGapsBetweenNeighboursAtAFractionOfAScale) {
    const AtScale scale(1.5);
    MemoryDC dc(SIZE{30, 30});
    EXPECT_EQ(dc.bitmap().pixelSize(), (SIZE{45, 45}));
    // Every second edge falls on half a pixel, as 3 * 1.5 = 4.5. A gap or a blended edge would
    // show up as a pixel that is neither red nor blue.
    for (LONG x = 0; x < 30; x += 3) dc.FillRect({x, 0, x + 3, 30}, x % 2 ? kRed : kBlue);
    const auto pixels = dc.bitmap().pixels();
    EXPECT_EQ(
        std::ranges::count(pixels, withAlpha(kRed)) + std::ranges::count(pixels, withAlpha(kBlue)),
        45 * 45);
    // A control's picture that was kept looks the same when it comes back, wherever that is.
    MemoryDC kept(SIZE{7, 7});
    kept.FrameRect({0, 0, 7, 7}, kWhite);
    for (LONG at = 0; at < 4; ++at) {
        dc.FillRect({0, 0, 30, 30}, kBlue);
        dc.BitBlt(RECT::at({at, at}, {7, 7}), kept, {0, 0});
        EXPECT_EQ(dc.GetPixel({at, at + 3}), kWhite);
        // This is the frame's right edge. For `at` 1 the target runs from pixel 2 to 12 and is one
        // narrower than the 11 pixels kept, yet its last column, 11, must still be white.
        EXPECT_EQ(dc.bitmap().row((at * 3 + 1) / 2 + 5)[(at + 7) * 3 / 2 - (at % 2 ? 1 : 0)],
                  withAlpha(kWhite));
    }
}

TEST(DC, WorksOnEveryThreadAndWithoutABitmap) {
    const auto paint = [] {
        MemoryDC dc(SIZE{80, 20});
        dc.FillRect({0, 0, 80, 20}, kWhite);
        dc.DrawText(u"Low tide", {0, 0, 80, 20}, DT_CENTER);
        dc.Ellipse({2, 2, 9, 9});
        return pixelsOf(dc);
    };
    const auto expected = paint();
    std::vector<std::vector<DWORD>> results(4);
    {
        // The threads are joined at the end of this block, before the results are compared. The
        // vector of results has its full size already, so the references stay valid.
        std::vector<std::jthread> threads;
        for (auto& result : results) threads.emplace_back([&] { result = paint(); });
    }
    for (const auto& result : results) EXPECT_EQ(result, expected);

    // Painting has to pass without effect here, but measuring text still works.
    MemoryDC nothing;
    nothing.FillRect({0, 0, 9, 9}, kRed);
    nothing.DrawText(u"Low tide", {0, 0, 80, 20}, 0);
    nothing.DrawButtonFrame({0, 0, 9, 9}, 0);
    nothing.BitBlt({0, 0, 9, 9}, nothing, {});
    EXPECT_GT(nothing.GetTextExtent(u"Low tide").cx, 30);
}

}  // namespace
}  // namespace tovan
