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

    ASSERT_TRUE(dib.CreateFromPNG(png, 24));
    EXPECT_FALSE(dib.CreateFromPNG(std::span(png).subspan(1)));
    EXPECT_EQ(dib.GetPixel({}), 0xFF004000);
    EXPECT_TRUE(dib.GetRowPtr(1).empty());
}

TEST(DIBSection, IsHitInUnitsOnAFineScreen) {
    DIBSection dib;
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
    dib.Colorize(RGB(160, 128, 96), true, true);
    EXPECT_EQ(dib.GetPixel({}), 0x40403010u);
}

}  // namespace
}  // namespace tovan::launcher
