#include "launcher/controls/multi_font_text.h"

#include <gmock/gmock.h>

#include "launcher/controls/controls_skin.h"
#include "launcher/testing/skin_scene.h"

namespace tovan::launcher {
namespace {

constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);

/// Texts are made of full blocks, which paint the whole line in the piece's colour.
class MultiFontText : public testing::Test {
  protected:
    /// What of the colour stands in the label, in its coordinates.
    RECT placeOf(const std::string& attributes, COLORREF color) {
        SkinScene<UIControlsSkin> scene(
            "<colors><white red='255' green='255' blue='255'/><red red='255' green='0' blue='0'/>"
            "<blue red='0' green='0' blue='255'/></colors><fonts>"
            "<small fontName='DejaVu Sans Mono' fontSize='8' antiAlias='false'/>"
            "<large fontName='DejaVu Sans Mono' fontSize='16' antiAlias='false'/></fonts>"
            "<window><staticMultiFontText id='it' staticBkgndClr='white' width='200' height='100'"
            " color1='red' font1='large' color2='blue' " +
                attributes + "/></window>",
            {200, 100});
        UpdateWindow(scene.frame);
        const MemoryDC picture(scene.desktop.picture(scene.frame[u"it"]));
        RECT found;
        for (LONG y = 0; y < 100; ++y) {
            for (LONG x = 0; x < 200; ++x) {
                if (picture.GetPixel({x, y}) != color) continue;
                found = found.united({x, y, x + 1, y + 1});
            }
        }
        return found;
    }
};

TEST_F(MultiFontText, StandsInOneLineOnOneEdge) {
    const std::string text = "XMLString1='██ ' XMLString2='██' font2='small'";
    const RECT first = placeOf(text, kRed);
    const RECT second = placeOf(text, kBlue);
    EXPECT_GT(first.height(), second.height());
    EXPECT_GT(second.left, first.right);
    EXPECT_LT(second.top, first.bottom);
    // In the middle of the label's height.
    EXPECT_NEAR(first.top, 100 - first.bottom, 4);
    EXPECT_LT(placeOf(text + " textAlign='left'", kRed).top, 4);
}

TEST_F(MultiFontText, BreaksLinesAtBlanksOnly) {
    const std::string text = "textAlign='top' XMLString1='████████ ' XMLString2='███ ███████ █'";
    const RECT first = placeOf(text, kRed);
    const RECT second = placeOf(text, kBlue);
    EXPECT_EQ(second.left, first.left);
    EXPECT_EQ(second.top, first.top);
    EXPECT_GE(second.bottom, first.bottom + first.height());
    EXPECT_LE(second.right, 200);
    // A word that is too long for every line does not stop the others.
    const RECT last = placeOf(
        "textAlign='top' XMLString1='██████████████████████████████ '"
        " XMLString2='█'",
        kBlue);
    EXPECT_EQ(last.left, 0);
}

TEST_F(MultiFontText, EndsAtTheEdgeOrAtTheFirstMissingPiece) {
    EXPECT_TRUE(placeOf("endEllipsis='true' XMLString1='████████████████████████'"
                        " XMLString2='█'",
                        kBlue)
                    .empty());
    EXPECT_TRUE(placeOf("XMLString1='█' XMLString3='█' color3='blue'", kBlue).empty());
}

}  // namespace
}  // namespace tovan::launcher
