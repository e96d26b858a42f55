/*
 * Builds labels from skin attributes and checks their size, the place of their text, what they do
 * without enough room, and that the mouse passes through them. Shortening and tips come about
 * during painting, so those tests read a pixel first and look at the result afterwards.
 */
#include "launcher/controls/static_text.h"

#include <gmock/gmock.h>

#include "launcher/controls/controls_skin.h"
#include "launcher/testing/skin_scene.h"
#include "platform/base/text.h"

namespace tovan::launcher {
namespace {

// A scene with one label, 90 by 20 on a red ground, to which each test adds its own attributes.
// They come after the fixed ones, so they must not repeat any of them.
struct Labels : SkinScene<UIControlsSkin> {
    explicit Labels(const std::string& attributes)
        : SkinScene(
              "<colors><red red='255' green='0' blue='0'/></colors>"
              "<fonts><text fontName='Inter' fontSize='10'/></fonts>"
              "<window><staticText id='it' font='text' staticBkgndClr='red' width='90'"
              " height='20' " +
              attributes + "/></window>") {}

    TovanStaticText& it = *frame.child<TovanStaticText>(u"it");
    RECT place() { return GetPlace(it); }
};

TEST(SkinnedLabels, TakeTheSizeOfTheirText) {
    const LONG shortText = Labels("createToFit='1' XMLString='Disc'").place().width();
    EXPECT_LT(shortText, 90);
    EXPECT_GT(Labels("createToFit='1' XMLString='Disc in the drive'").place().width(), shortText);

    // With the "&" of a name.
    EXPECT_GT(Labels("createToFit='1' XMLString='Zoe &amp; Co'").place().width(),
              Labels("createToFit='1' XMLString='Zoe  Co'").place().width());

    const RECT oneLine = Labels("createToFit='2' XMLString='Disc'").place();
    const RECT wordByWord = Labels("createToFit='2' XMLString='Disc in the drive'").place();
    EXPECT_EQ(wordByWord.width(), 90);
    // Each of the four words gets a line of its own although the label is 90 wide, because
    // fitToText measures in a rectangle only 10 wide.
    EXPECT_EQ(wordByWord.height(), 4 * oneLine.height());
}

TEST(SkinnedLabels, StandAtTheBottomIfEitherAlignmentSaysSo) {
    // Both orders are tried because ReadAttributes reads the vertical place from either attribute.
    for (const std::string align :
         {"textAlign='bottom' textAlign1='top'", "textAlign='top' textAlign1='bottom'"}) {
        SkinScene<UIControlsSkin> scene(
            "<colors><red red='255' green='0' blue='0'/></colors>"
            "<fonts><text fontName='DejaVu Sans Mono' fontSize='16' antiAlias='false'/></fonts>"
            "<window><staticText id='it' font='text' normalText='red' XMLString='███' width='90'"
            " height='90' " +
            align + "/></window>");
        // Row 80 is near the lower edge of the 90 high label; a single line at the top or in the
        // middle would not reach it.
        EXPECT_EQ(scene.colorAt(scene.frame[u"it"], {45, 80}), RGB(255, 0, 0)) << align;
    }
}

TEST(SkinnedLabels, HideFoldersOfPathsThatAreTooLong) {
    // In the last case slashes stand only inside a word. A path has to begin a word with "/" or
    // "~/", so nothing is shortened although the text is too long.
    const std::pair<std::string, std::u16string_view> cases[] = {
        {R"(To C:\Music\Live\Long\a.mp3)", uR"(To C:\...\a.mp3)"},
        {"To ~/Music/Live at home/Long/a.mp3", u"To ~/.../a.mp3"},
        {"/Concerts of the year/Long/a.mp3", u"/.../a.mp3"},
        {"Rock/Pop/Jazz and all the rest", u"Rock/Pop/Jazz and all the rest"},
    };
    for (const auto& [text, shown] : cases) {
        Labels labels("abbreviatePath='true' endEllipsis='true' XMLString='" + text + "'");
        // Reading the pixel makes the label paint, and only then does Abbreviate change the text.
        labels.colorAt(labels.it);
        EXPECT_EQ(labels.it.text(), shown);
    }
}

TEST(SkinnedLabels, GoWhenTheyAreOnlyOfUseAsAWhole) {
    // Three blocks fit into the width of 90, twelve do not.
    for (const auto& [text, isShown] : {std::pair("███", true), {"████████████", false}}) {
        SkinScene<UIControlsSkin> scene(
            "<colors><red red='255' green='0' blue='0'/></colors>"
            "<fonts><text fontName='DejaVu Sans Mono' fontSize='16' antiAlias='false'/></fonts>"
            "<window><staticText id='it' font='text' normalText='red' textAlign='left' width='90'"
            " height='30' endEllipsis='true' onlyWhole='true' XMLString='" +
            std::string(text) + "'/></window>");
        // With left alignment the first block covers this pixel. Even a cut text would colour it,
        // so ground here means that no text was drawn at all.
        EXPECT_EQ(scene.colorAt(scene.frame[u"it"], {5, 15}) == RGB(255, 0, 0), isShown) << text;
    }
}

TEST(SkinnedLabels, TellTheWholeOfATextThatTheyHaveCut) {
    constexpr std::u16string_view kText = u"All other songs are on the disc";
    const std::string text = " XMLString='" + toUtf8(kText) + "'";
    // The first text fits and needs no tip. The long one runs out of width with an ellipsis alone,
    // and out of height when it wraps. For the path the tip has to give the folders that the label
    // hides.
    const std::pair<std::string, std::u16string_view> cases[] = {
        {"endEllipsis='true' XMLString='Disc'", u""},
        {"endEllipsis='true'" + text, kText},
        {"endEllipsis='true' wrap='true'" + text, kText},
        {text, kText},
        {"abbreviatePath='true' endEllipsis='true' XMLString='In ~/Music/Live at home/Long/a.mp3'",
         u"In ~/Music/Live at home/Long/a.mp3"},
    };
    for (const auto& [attributes, told] : cases) {
        Labels labels(attributes);
        // The tool is added by PaintText, so the label has to be painted before the mouse arrives.
        labels.colorAt(labels.it);
        labels.desktop.moveMouse(ClientToScreen(labels.it, {10, 10}));
        // A tip appears only after the mouse has rested for a while.
        labels.desktop.passTime(600);
        const HWND tip = GetToolTipWindow();
        EXPECT_EQ(IsWindowVisible(tip) ? GetWindowText(tip) : u"", told) << attributes;
    }
}

TEST(SkinnedLabels, AreNotThereForTheMouse) {
    Labels labels("XMLString='Disc'");
    // The red ground proves that the label is there, while the hit test just below still finds the
    // frame, since the label answers HTTRANSPARENT.
    EXPECT_EQ(labels.colorAt(labels.it), RGB(255, 0, 0));
    EXPECT_EQ(WindowFromPoint({5, 5}), labels.frame);
}

}  // namespace
}  // namespace tovan::launcher
