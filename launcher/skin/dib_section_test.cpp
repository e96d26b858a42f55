/*
 * Checks DIBSection by its pixels: pictures of a few pixels, often built by row(), are drawn,
 * reduced or recoloured and then read back. Pixel values have red above blue, while RGB() puts red
 * in the lowest byte, so the two never compare directly.
 */
#include "launcher/skin/dib_section.h"

#include <gmock/gmock.h>

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

constexpr DWORD kRed = 0xFFFF0000;
constexpr DWORD kBlue = 0xFF0000FF;
constexpr DWORD kWhite = 0xFFFFFFFF;

DIBSection row(const std::vector<DWORD>& pixels) {
    DIBSection dib;
    dib.Create({static_cast<LONG>(pixels.size()), 1});
    std::ranges::copy(pixels, dib.GetRowPtr(0).begin());
    return dib;
}

TEST(DIBSection, KeepsItsPictureWhenTheNextIsNone) {
    const auto png = row({0x80004000}).bitmap().encodePng();
    DIBSection dib;
    MemoryDC dc(SIZE{1, 1});
    EXPECT_FALSE(dib.Draw(dc, {}));
    EXPECT_FALSE(dib.TransparentDraw(dc, {}));
    EXPECT_EQ(dib.GetPixel({}), 0u);

    // 24 bits hold no alpha: the premultiplied 0x80004000 becomes opaque and keeps its green of
    // 0x40, as if laid on black.
    ASSERT_TRUE(dib.CreateFromPNG(png, 24));
    EXPECT_FALSE(dib.CreateFromPNG(std::span(png).subspan(1)));
    EXPECT_EQ(dib.GetPixel({}), 0xFF004000);
    EXPECT_TRUE(dib.GetRowPtr(1).empty());
}

TEST(DIBSection, ShowsOnlyTheColorsOfItsDepth) {
    const auto reduced = [](DWORD pixel, int depth, std::vector<COLORREF> palette = {}) {
        DIBSection dib;
        dib.SetBitmap(row({pixel}).bitmap(), depth, palette);
        dib.Colorize(RGB(1, 2, 3), false);
        return dib.GetPixel({});
    };
    // Five bits per channel drop the low three: 0x34 becomes 0x30, 0x67 becomes 0x60 and 0xCD
    // becomes 0xC8.
    EXPECT_EQ(reduced(0xFF3467CD, 16), 0xFF3060C8);
    EXPECT_EQ(reduced(0xFF3467CD, 8), 0xFF3366CC);
    EXPECT_EQ(reduced(0xFF0C0C0C, 8), 0xFF0B0B0B);
    EXPECT_EQ(reduced(0xFF901008, 4), 0xFF800000);
    EXPECT_EQ(reduced(0xFFA0A0A0, 1), kWhite);
    EXPECT_EQ(reduced(0xFF1010A0, 1, {RGB(255, 0, 0), RGB(0, 0, 255)}), kBlue);
}

TEST(DIBSection, TakesItsColorsFromANewPalette) {
    const std::vector<COLORREF> palette{RGB(255, 0, 0), RGB(0, 0, 255), RGB(0, 255, 0)};
    DIBSection dib = row({0xFF000000, kWhite});
    dib.SetPalette(palette);
    EXPECT_THAT(dib.GetRowPtr(0), ElementsAre(0xFF000000, kWhite));
    // Only now is there a table, with two entries: black turns red, white turns blue, and the
    // third colour finds no place.
    dib.SetBitmap(dib.bitmap(), 1);
    dib.SetPalette(palette);
    EXPECT_THAT(dib.GetRowPtr(0), ElementsAre(kRed, kBlue));
}

TEST(DIBSection, IsHitInUnitsOnAFineScreen) {
    DIBSection dib;
    // Four pixels a side: unit 1 begins at pixel 2.
    dib.SetBitmap(Bitmap::create({2, 2}, 2));
    dib.GetMemoryDC().FillRect({1, 1, 2, 2}, RGB(255, 0, 0));
    EXPECT_EQ(dib.GetPixel({1, 1}), kRed);
    for (const POINT beside : {POINT{0, 1}, {1, 0}, {2, 1}, {-1, 1}}) {
        EXPECT_EQ(dib.GetPixel(beside), 0u);
    }
}

TEST(DIBSection, LeavesOutTheKeyColor) {
    const DIBSection dib = row({kRed, kBlue, kRed});
    const DIBSection ground = row({kWhite, kWhite, kWhite, kWhite});
    MemoryDC dc = ground.GetMemoryDC();
    dib.TransparentDraw(dc, {1, 0}, RGB(0, 0, 255));
    EXPECT_THAT(ground.GetRowPtr(0), ElementsAre(kWhite, kRed, kWhite, kRed));
    EXPECT_EQ(dib.CreateRegion(false, std::nullopt, RGB(0, 0, 255)).bounds(), (RECT{0, 0, 3, 1}));
    EXPECT_EQ(dib.CreateRegion(false), Region(RECT{1, 0, 2, 1}));
}

TEST(DIBSection, ShiftsHalfTransparentPixelsOnlyWhenAsked) {
    DIBSection dib = row({0x40303030});
    dib.Colorize(RGB(160, 128, 96), true);
    EXPECT_EQ(dib.GetPixel({}), 0x40303030u);
    // The shift is +32, 0 and -32. Red would reach 0x50 but stops at the alpha of 0x40, which no
    // premultiplied channel may exceed; blue falls to 0x10.
    dib.Colorize(RGB(160, 128, 96), true, true);
    EXPECT_EQ(dib.GetPixel({}), 0x40403010u);
}

}  // namespace
}  // namespace tovan::launcher
