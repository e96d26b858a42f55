#include <gmock/gmock.h>

#include "launcher/controls/labels/link_control.h"
#include "launcher/controls/labels/markup.h"
#include "launcher/testing/control_scene.h"
#include "platform/base/text.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

TEST(Markup, KnowsItsTagsAndTakesAllElseAsText) {
    const std::pair<std::u16string_view, std::vector<MarkupRun>> cases[] = {
        {u"a<B>b<i>c</B></i></b>d",
         {{u"a", {}}, {u"b", {.bold = true}}, {u"c", {.bold = true, .italic = true}}, {u"d", {}}}},
        {u"<u><u>a</u>b</u><STRIKE>c", {{u"ab", {.underline = true}}, {u"c", {.strike = true}}}},
        {u"<A HREF=x y>a</a><br>b", {{u"a", {.link = true}}, {u"\nb", {}}}},
        {u"<Strike>a < b", {{u"<Strike>a < b", {}}}},
        {u"<a href=never closed", {{u"<a href=never closed", {}}}},
    };
    for (const auto& [text, runs] : cases) EXPECT_EQ(parseMarkup(text), runs) << toUtf8(text);
}

TEST(Markup, WrapsBetweenWords) {
    const std::pair<std::u16string_view, std::string> cases[] = {
        {u"ab <b>cd</b> ef gh", "0,0:ab |3,0:cd|5,0: ef|0,1:gh|"},
        {u"abcdef <i>ghij</i>", "0,0:abcdef |0,1:ghij|"},
        {u"a farlongerthanaline b", "0,0:a|0,1:farlongerthanaline|0,2:b|"},
        {u"  a<br><br> b", "0,0:a|0,2:b|"},
    };
    const auto letters = [](std::u16string_view text, const MarkupStyle&) {
        return static_cast<LONG>(text.size());
    };
    for (const auto& [text, expected] : cases) {
        std::string seen;
        for (const PlacedRun& run : WrapText(parseMarkup(text), {10, 1}, letters)) {
            seen += std::to_string(run.place.left) + "," + std::to_string(run.place.top) + ":" +
                    toUtf8(run.text) + "|";
        }
        EXPECT_EQ(seen, expected);
    }
}

struct SkinWithCommand : UIControlsSkin {
    using UIControlsSkin::UIControlsSkin;
    void InitCommandIds() override { commandIds_ = {{u"more", 507}}; }
};

TEST(LinkControl, PostsItsCommandForLinksOnly) {
    SkinScene<SkinWithCommand> scene(
        "<window><staticLinkText id='it' cmdID='more' wantsFocus='true' width='150' "
        "height='80'/></window>");
    ParentListener parent(scene.frame);
    const HWND it = scene.frame[u"it"];
    EXPECT_FALSE(IsWindowEnabled(it));
    // The link stays open; at the next paint it must not take in the first line.
    SetWindowText(it, u"plain<br><a href=x>link");
    UpdateWindow(it);
    CWindowImpl::of<XMLWindow>(it)->InvalidateBackground();
    RedrawWindow(it, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
    scene.desktop.click({5, 5});
    EXPECT_THAT(parent.heard(), IsEmpty());

    scene.desktop.click({5, MemoryDC().GetTextMetrics().height + 8});
    EXPECT_EQ(scene.desktop.cursor().shape(), SystemCursor::hand);
    scene.desktop.tap(VK_RETURN);
    EXPECT_THAT(parent.heard(), ElementsAre(Pair(WM_COMMAND, 507), Pair(WM_COMMAND, 507)));
}

TEST(MultiImage, ShowsThePictureThatItsTextNames) {
    ControlScene scene(
        "<staticMultiImage id='it' numImages='3' Image0='redSquare' Image2='blueSquare' width='10' "
        "height='10'/>");
    const HWND it = scene.frame[u"it"];
    EXPECT_EQ(scene.colorAt(it), kRed);
    for (const auto name : {u"blueSquare", u"BLUESQUARE"}) {
        SetWindowText(it, name);
        EXPECT_EQ(scene.colorAt(it), kBlue);
    }
    SetWindowText(it, u"greenSquare");
    EXPECT_EQ(scene.colorAt(it), scene.colorAt(scene.frame, {50, 50}));
}

}  // namespace
}  // namespace tovan::launcher
