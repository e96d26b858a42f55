/*
 * Checks how pictures are loaded and drawn, one row of pixels at a time. The fixture encodes the
 * given pixels as a PNG, loads them through an element with the given attributes and returns what
 * the element leaves on a white ground. The expected values are therefore whole rows, in which
 * each pixel shows which source pixel, or how much of the ground, ended up there.
 */
#include "launcher/skin/bitmap_element.h"

#include <gmock/gmock.h>

#include "platform/base/text.h"
#include "platform/drawing/scale.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;

constexpr DWORD kWhite = 0xFFFFFFFF;

/// A picture of one row, drawn on white.
class Pictures : public testing::Test {
  protected:
    // Ground that the element doesn't cover comes back as kWhite.
    static std::vector<DWORD> draw(const std::string& attributes, std::vector<DWORD> pixels,
                                   int width, std::optional<ARGB> tint = {},
                                   std::optional<ARGB> background = {}) {
        const BitmapElement element = load(attributes, std::move(pixels), tint, background);
        MemoryDC dc(Bitmap::create({width, 1}));
        std::ranges::fill(dc.bitmap().pixels(), kWhite);
        element.Draw(dc, {0, 0, width, 1});
        const auto result = dc.bitmap().pixels();
        return {result.begin(), result.end()};
    }

    static BitmapElement load(const std::string& attributes, std::vector<DWORD> pixels,
                              std::optional<ARGB> tint = {}, std::optional<ARGB> background = {}) {
        XMLDocument document;
        document.load(fromUtf8("<a file='a.png' " + attributes + "/>"));
        BitmapElement element(document.documentElement());
        const Bitmap picture = Bitmap::create({static_cast<LONG>(pixels.size()), 1});
        std::ranges::copy(pixels, picture.pixels().begin());
        // The budget covers the bytes of the file as well as its pixels, so it suits only very
        // small pictures.
        element.Load(picture.encodePng(), tint, background, 1000);
        return element;
    }
};

// Solid colours, none of them grey
constexpr DWORD a = 0xFF0000AA;
constexpr DWORD b = 0xFF00BB00;
constexpr DWORD c = 0xFFCC0000;
constexpr DWORD d = 0xFFDD00DD;

TEST_F(Pictures, KeepTheirEndsWhenTheyAreStretched) {
    // The right border is the column where the right end begins, not its width: at 3 of 4 columns
    // only d is kept, and b and c fill the middle.
    const std::string cut = "stretchLeft='1' stretchRight='3' ";
    EXPECT_THAT(draw(cut, {a, b, c, d}, 8), ElementsAre(a, b, b, b, c, c, c, d));
    EXPECT_THAT(draw(cut + "tile='true'", {a, b, c, d}, 6), ElementsAre(a, b, c, b, c, d));
    // Where the ends don't fit, the right one gives way.
    EXPECT_THAT(draw("stretchLeft='2' stretchRight='2'", {a, b, c, d}, 3), ElementsAre(a, b, d));
    // The left end alone is wider than the target, so it is cut off and nothing of the right one
    // shows.
    EXPECT_THAT(draw("stretchLeft='3' stretchRight='3'", {a, b, c, d}, 2), ElementsAre(a, b));
    EXPECT_THAT(draw("stretchLeft='1' stretchRight='1'", {a, b}, 4), ElementsAre(a, b, b, b));
    // Borders outside the picture, and one without the other.
    EXPECT_THAT(draw("stretchLeft='-5' stretchRight='99'", {a, b}, 4), ElementsAre(a, a, b, b));
    // With no right border, only the two columns of the left end are drawn.
    EXPECT_THAT(draw("stretchLeft='2'", {a, b, c}, 4), ElementsAre(a, b, kWhite, kWhite));
}

TEST_F(Pictures, AreRepeated) {
    EXPECT_THAT(draw("tile='true'", {a, b, c}, 7), ElementsAre(a, b, c, a, b, c, a));
}

TEST_F(Pictures, LetTheGroundShineThroughAsTheyAreAsked) {
    // Premultiplied: alpha 128 with green 64. On white, 127 of each channel shines through, which
    // makes green 64 + 127 = 191, or 0xBF.
    constexpr DWORD half = 0x80004000;
    EXPECT_THAT(draw("", {half, 0}, 2), ElementsAre(0xFF004000, 0xFF000000));
    EXPECT_THAT(draw("alpha='true'", {half, 0}, 2), ElementsAre(0xFF7FBF7F, kWhite));
    // 50 percent is an opacity of 127, so black leaves 128 of the white.
    EXPECT_THAT(draw("alpha='true' alphaLevel='50'", {0xFF000000}, 1), ElementsAre(0xFF808080));
    EXPECT_THAT(draw("alpha='true' alphaLevel='900'", {a}, 1), ElementsAre(a));
    // Reading at 24 bits makes the pixels opaque, so nothing is left to shine through.
    EXPECT_THAT(draw("alpha='true' bitdepth='24'", {half}, 1), ElementsAre(0xFF004000));
    // The colour at the top left is left out, and the rest isn't stretched.
    EXPECT_THAT(draw("transparent='true'", {a, b, a}, 5),
                ElementsAre(kWhite, b, kWhite, kWhite, kWhite));
}

TEST_F(Pictures, TakeOtherColors) {
    constexpr DWORD grey = 0xFF646464;
    constexpr ARGB tint = 0xFFA08060;
    // A grey, a colour without zero channels, one with them, and a pixel that is partly
    // transparent.
    const std::vector<DWORD> pixels{grey, 0xFF0A1464, a, 0x40101010};
    // A gradient moves each channel by the tint's distance from 128: 100 + 160 - 128 = 132, or
    // 0x84.
    EXPECT_THAT(draw("alpha='true' gradient='true'", pixels, 4, tint)[0], 0xFF846444);
    EXPECT_THAT(draw("gradient='true'", pixels, 4, tint),
                ElementsAre(0xFF846444, 0xFF2A1444, a, 0xFF101010));
    // At 24 bits only greys move, so the second pixel stays. The last one has become opaque and
    // thus moves too, its blue stopping at 0.
    EXPECT_THAT(draw("gradient='true' bitdepth='24'", pixels, 4, tint),
                ElementsAre(0xFF846444, 0xFF0A1464, a, 0xFF301000));
    // A plain tint replaces every colour, scaled by alpha: 160 * 64 / 255 = 40, or 0x28.
    EXPECT_THAT(draw("", pixels, 4, tint), ElementsAre(tint, tint, tint, 0xFF282018));
    EXPECT_THAT(draw("alpha='true'", {a, 0}, 2, std::nullopt, b), ElementsAre(a, b));
    EXPECT_THAT(draw("gdiplus='true'", {a, 0}, 2, tint, b), ElementsAre(a, kWhite));
}

TEST_F(Pictures, GiveWindowsTheirOutline) {
    const BitmapElement element = load("", {0xFF000000, a, 0, 0xFF050505});
    // The black at the top left is the key, and the nearly black last pixel is left out with it.
    EXPECT_EQ(element.outline(false), Region(RECT{1, 0, 2, 1}));
    // The third pixel has no alpha, but the bounds span the gap.
    EXPECT_EQ(element.outline(true).bounds(), (RECT{0, 0, 4, 1}));
    EXPECT_EQ(element.outline(true, SIZE{40, 10}).bounds(), (RECT{0, 0, 40, 10}));
}

TEST_F(Pictures, StaySharpOnFinerScreens) {
    // Has to be set before loading, which grows the 6 columns to 9 pixels; the target of 10 units
    // is 15 pixels wide.
    setScreenScale(1.5);
    const BitmapElement element = load("stretchLeft='2' stretchRight='4'", {a, a, b, b, c, c});
    MemoryDC dc(SIZE{10, 1});
    element.Draw(dc, {0, 0, 10, 1});
    // Put back for the tests that follow.
    setScreenScale(1);
    EXPECT_EQ(element.GetRect(), (RECT{0, 0, 6, 1}));
    EXPECT_THAT(dc.bitmap().row(0), ElementsAre(a, a, a, b, b, b, b, b, b, b, b, b, c, c, c));
}

TEST_F(Pictures, GrowOnlyWhereTheyHaveBorders) {
    // Without borders at the sides the picture keeps its width and stands at the right end.
    EXPECT_THAT(draw("stretchTop='1' stretchBottom='1'", {a, b}, 4),
                ElementsAre(kWhite, kWhite, a, b));
}

}  // namespace
}  // namespace tovan::launcher
