/*
 * Draws and measures text in memory and compares the results with each other or with expected
 * places. Where letters landed is read from the pixels: inkOf() draws on white and takes the
 * bounds of all that is no longer white. Limits are a few units wide where the shapes of the
 * letters matter, and exact where two measures must agree. The screen scale is shared by the whole
 * process, so the test that changes it also sets it back.
 */
#include <gtest/gtest.h>

#include "platform/drawing/dc.h"
#include "platform/drawing/scale.h"

namespace tovan {
namespace {

constexpr COLORREF kWhite = RGB(255, 255, 255);

/// Where the letters stand when the text is drawn on white.
RECT inkOf(std::u16string_view text, const RECT& rect, unsigned format) {
    MemoryDC dc(Bitmap::create({400, 200}));
    dc.FillRect({0, 0, 400, 200}, kWhite);
    // Keeps the ground white whatever the background colour is, so that only the letters count as
    // ink.
    dc.SetBkTransparent(true);
    dc.DrawText(text, rect, format);
    return dc.bitmap().regionWithout(kWhite, 0).bounds();
}

TEST(DrawText, KeepsToWhatWasMeasured) {
    MemoryDC dc;
    for (const std::u16string_view text : {u"Mill", u"Harbour Lights and the long way home",
                                           u"Two\nlines", u"&File && more", u"i"}) {
        for (const unsigned format : {0u, unsigned{DT_SINGLELINE}, unsigned{DT_WORDBREAK},
                                      DT_CENTER | DT_WORDBREAK, unsigned{DT_NOPREFIX}}) {
            const RECT room{20, 20, 140, 180};
            const RECT measured = dc.MeasureText(text, room, format);
            EXPECT_EQ(measured.origin(), room.origin());
            // Without clipping, letters that leave the measured rectangle are drawn too, and the
            // next check can notice them.
            const RECT ink = inkOf(text, measured, format | DT_NOCLIP);
            // The union stays the same only when the ink lies wholly within the measured
            // rectangle.
            EXPECT_EQ(ink.united(measured), measured);
            // Nothing is added for safety: the letters reach both sides but for their own air.
            EXPECT_LE(measured.width() - ink.width(), 3);
            // What was measured is enough for the whole text.
            std::u16string shown;
            // A rectangle that is too small would make the ellipsis replace part of the text,
            // which the text handed back would show.
            dc.DrawText(text, measured, format | DT_END_ELLIPSIS, &shown);
            EXPECT_EQ(shown, text);
            // Measuring within the result must not break lines anew or move anything.
            EXPECT_EQ(dc.MeasureText(text, measured, format), measured);
        }
    }
}

TEST(DrawText, PlacesTheTextInItsRectangle) {
    const RECT room{50, 40, 350, 140};
    const std::u16string_view text = u"Hill";
    const RECT start = inkOf(text, room, DT_SINGLELINE);
    const RECT middle = inkOf(text, room, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    const RECT end = inkOf(text, room, DT_SINGLELINE | DT_RIGHT | DT_BOTTOM);
    EXPECT_NEAR(start.left, 50, 2);
    // The middle of the room is at (50 + 350) / 2 = 200, so left and right add up to 400. In
    // height it is at 90, hence 180 below.
    EXPECT_NEAR(middle.left + middle.right, 400, 2);
    EXPECT_NEAR(middle.top + middle.bottom, 180, 2);
    EXPECT_NEAR(end.right, 350, 2);
    // No letter of this word goes below the baseline, so the ink ends a little above the bottom at
    // 140.
    EXPECT_NEAR(end.bottom, 137, 2);
}

TEST(DrawText, UnderlinesTheCharacterBehindAPrefix) {
    MemoryDC dc;
    const RECT room{0, 0, 200, 40};
    const RECT plain = inkOf(u"None", room, DT_SINGLELINE);
    // No letter here reaches below the baseline, so only the underline can make the ink end lower.
    EXPECT_GT(inkOf(u"N&one", room, DT_SINGLELINE).bottom, plain.bottom);
    EXPECT_EQ(inkOf(u"N&one", room, DT_SINGLELINE | DT_HIDEPREFIX), plain);
    // A prefix takes no room, and a doubled one counts as a single character.
    EXPECT_EQ(dc.MeasureText(u"N&one", room, 0), dc.MeasureText(u"None", room, 0));
    EXPECT_EQ(dc.MeasureText(u"R&&D", room, 0), dc.MeasureText(u"R&D", room, DT_NOPREFIX));
}

TEST(DrawText, BreaksLinesWithoutLosingAnything) {
    MemoryDC dc;
    const int line = dc.GetTextMetrics().height;
    const auto height = [&](std::u16string_view text, LONG width, unsigned format) {
        // In whole lines. The room has no height, which must not limit what is measured.
        return dc.MeasureText(text, {0, 0, width, 0}, format).height() / line;
    };
    EXPECT_EQ(height(u"one two three", 500, DT_WORDBREAK), 1);
    EXPECT_EQ(height(u"one two three", 40, DT_WORDBREAK), 3);
    // DT_SINGLELINE wins over DT_WORDBREAK.
    EXPECT_EQ(height(u"one two three", 40, DT_WORDBREAK | DT_SINGLELINE), 1);
    // A "\r\n" is one line end, and the one at the end of the text begins no further line.
    EXPECT_EQ(height(u"one\r\ntwo\nthree\r\n", 500, 0), 3);
    EXPECT_EQ(height(u"one\ntwo", 500, DT_SINGLELINE), 1);
    EXPECT_EQ(height(u"", 500, 0), 1);
    // A word wider than the room is broken inside, as it has no blanks to break at.
    EXPECT_GT(height(u"Donaudampfschifffahrtsgesellschaft", 60, DT_WORDBREAK), 2);
    EXPECT_LE(dc.MeasureText(u"Donaudampfschifffahrt", {0, 0, 60, 0}, DT_WORDBREAK).width(), 60);
    // Not even one character fits, and there must still be a result.
    EXPECT_GT(height(u"abc", 0, DT_WORDBREAK), 0);
}

TEST(DrawText, HandsBackWhatAnEllipsisLeft) {
    MemoryDC dc;
    const auto shown = [&](std::u16string_view text, LONG width, unsigned format) {
        std::u16string result;
        dc.DrawText(text, {0, 0, width, 20}, format, &result);
        // What is handed back has to fit the width it was shortened for. The floor of 12 is for
        // widths such as 1, where the ellipsis alone is wider than the room.
        EXPECT_LE(dc.MeasureText(result, {}, format & DT_NOPREFIX).width(),
                  std::max<LONG>(width, 12));
        return result;
    };
    constexpr unsigned kPath = DT_SINGLELINE | DT_PATH_ELLIPSIS | DT_NOPREFIX;
    const std::u16string_view path = u"C:\\home\\ann\\Music\\Summer drive\\Northbound.flac";
    EXPECT_EQ(shown(path, 500, kPath), path);
    // With some room, folders in the middle give way while the beginning and the whole file name
    // stay.
    const std::u16string middle = shown(path, 200, kPath);
    EXPECT_TRUE(middle.starts_with(u"C:\\home")) << testing::PrintToString(middle);
    EXPECT_TRUE(middle.ends_with(u"\u2026\\Northbound.flac")) << testing::PrintToString(middle);
    // The names of a series differ at their end.
    const std::u16string name = shown(path, 100, kPath);
    // With less room the folders are gone and the name itself loses its middle.
    EXPECT_TRUE(name.starts_with(u"\u2026\\Nor")) << testing::PrintToString(name);
    EXPECT_TRUE(name.ends_with(u"lac")) << testing::PrintToString(name);
    EXPECT_EQ(shown(path, 1, kPath), u"\u2026");
    EXPECT_EQ(dc.PathCompactPath(path, 200), middle);

    // The blank before the ellipsis goes as well.
    EXPECT_EQ(shown(u"Open road ahead", 78, DT_SINGLELINE | DT_END_ELLIPSIS), u"Open road\u2026");
    // Drawn again, the shortened text gives the same picture.
    EXPECT_EQ(shown(u"R&&D, long text", 60, DT_SINGLELINE | DT_END_ELLIPSIS).substr(0, 4), u"R&&D");
}

TEST(DrawText, HasTheSameMeasuresAtEveryScale) {
    const std::u16string_view text = u"Harbour Lights and the long way home";
    const RECT room{0, 0, 100, 0};
    const auto measure = [&] {
        // Made anew for each measure, because a new scale counts only for what is made after it is
        // set.
        MemoryDC dc(SIZE{10, 10});
        return dc.MeasureText(text, room, DT_WORDBREAK);
    };
    const RECT expected = measure();
    setScreenScale(1.5);
    // A failed EXPECT goes on, unlike an ASSERT, so the scale is set back for later tests either
    // way.
    EXPECT_EQ(measure(), expected);
    setScreenScale(1);
}

TEST(DrawText, CanKeepFiguresBelowEachOther) {
    MemoryDC dc;
    dc.SelectFont(Font(LOGFONT{.height = -13, .evenFigures = true}));
    const SIZE widest = dc.GetTextExtent(u"10:08");
    // Ones are narrow in many fonts; here they must take as much room as other figures.
    EXPECT_EQ(dc.GetTextExtent(u"11:11"), widest);
    EXPECT_EQ(dc.GetTextExtent(u"47:26"), widest);
    // A text exactly as wide as the room is not shortened.
    EXPECT_EQ(dc.PathCompactPath(u"11:11", widest.cx), u"11:11");
}

TEST(DrawString, FadesAndAligns) {
    MemoryDC dc(Bitmap::create({200, 20}));
    dc.FillRect({0, 0, 200, 20}, kWhite);
    // Black up to the middle at x = 100, then fading to nothing at 200. At 150 the position is
    // 0.75, so the factor is 0.5 and the bars are half transparent.
    const HorizontalGradient fade{0xFF000000, 0x00000000, {{0, 0}, {0.5, 0}, {1, 1}}};
    dc.DrawString(u"||||||||||||||||||||||||||||||||||||||||||||||", {0, 0, 200, 20},
                  {.wrap = false}, fade);
    // The gaps between the bars are light everywhere, so the darkest pixel of a stretch tells how
    // strong the bars are there.
    const auto darkest = [&](LONG from, LONG to) {
        int least = 255;
        for (LONG x = from; x < to; ++x)
            least = std::min<int>(least, GetRValue(dc.GetPixel({x, 8})));
        return least;
    };
    EXPECT_LT(darkest(0, 90), 90);
    EXPECT_GT(darkest(130, 150), darkest(0, 90) + 40);
    EXPECT_GT(darkest(190, 200), 200);

    const RectF room{10.5, 2, 150, 20};
    const RectF near = dc.MeasureString(u"Tide", room, {});
    const RectF far = dc.MeasureString(u"Tide", room, {.alignment = StringAlignment::far});
    EXPECT_FLOAT_EQ(near.x, 10.5);
    // The room ends at 10.5 + 150 = 160.5; the half must survive, so places are not rounded to
    // whole units.
    EXPECT_FLOAT_EQ(far.x + far.width, 160.5);
    EXPECT_FLOAT_EQ(near.width, far.width);
}

TEST(Font, IsFoundByItsFace) {
    const auto families = EnumFontFamilies();
    const auto inter = std::ranges::find(families, u"Inter", &FontFamily::face);
    // Has to stop the test, since the next line reads through the iterator.
    ASSERT_NE(inter, families.end());
    EXPECT_EQ(inter->type, TRUETYPE_FONTTYPE);
    EXPECT_TRUE(Font::system().covers(u"Grüße"));
    EXPECT_FALSE(Font::system().covers(u"字"));

    MemoryDC dc;
    dc.SelectFont(Font(LOGFONT{.height = 30, .face = u"No such face"}));
    // An unknown face is replaced by another, which still has the height asked for.
    EXPECT_NEAR(dc.GetTextMetrics().height, 30, 1);
    const SIZE regular = dc.GetTextExtent(u"Width");
    dc.SelectFont(Font(LOGFONT{.height = 30, .weight = 700}));
    EXPECT_GT(dc.GetTextExtent(u"Width").cx, regular.cx);
}

}  // namespace
}  // namespace tovan
