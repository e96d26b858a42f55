/*
 * Runs skinned buttons on a simulated desktop and checks the colour they show and the clicks they
 * post. show builds a window from a small skin in which each state is one plain colour, so a
 * colour names the state drawn. Clicks are posted, so a test must pump the message loop before it
 * calls told, which hands over the clicks since the last call and forgets them.
 */
#include "launcher/controls/button.h"

#include <gmock/gmock.h>

#include "launcher/controls/controls_app.h"
#include "launcher/controls/controls_skin.h"
#include "launcher/skin/xml_window_factory.h"
#include "launcher/testing/skin_scene.h"
#include "platform/controls/button.h"
#include "platform/window/input.h"
#include "platform/window/testing/test_window.h"

namespace tovan::launcher {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// As large as the button, so the colour fills it wherever the scene looks.
std::string picture(const std::string& color) {
    return "<svg xmlns='http://www.w3.org/2000/svg' width='40' height='20'>"
           "<rect width='40' height='20' fill='" +
           color + "'/></svg>";
}

// The same colours as in the pictures of show: #000001 is RGB(0, 0, 1).
constexpr COLORREF kUp = RGB(0, 0, 1);
constexpr COLORREF kGlow = RGB(0, 0, 2);
constexpr COLORREF kFocus = RGB(0, 0, 3);
constexpr COLORREF kDown = RGB(0, 0, 4);
constexpr COLORREF kDisabled = RGB(0, 0, 5);

/// What a posted click says: the control's number and the code.
using Click = std::pair<int, int>;

/// A window with the button "it" and another one, "other".
class SkinnedButtons : public testing::Test {
  protected:
    void show(const std::string& attributes, const std::string& tag = "pushButton") {
        // emplace drops an earlier scene, so a test may call show twice.
        scene.emplace(
            "<bitmaps><up file='up.svg'/><glow file='glow.svg'/><focus file='focus.svg'/>"
            "<down file='down.svg'/><disabled file='disabled.svg'/></bitmaps>"
            "<buttons><all up='up' glow='glow' focus='focus' down='down' disabled='disabled'/>"
            "<two up='up' glow='glow'/><three up='up' focus='focus'/></buttons>"
            "<window><" +
                tag + " id='it' width='40' height='20' drawFocusRect='false' " + attributes +
                "/><pushButton id='other' button='all' tabstop='true' offsetLeft='50' width='40'"
                " height='20'/></window>",
            SIZE{100, 50},
            std::map<std::string, std::string>{{"up.svg", picture("#000001")},
                                               {"glow.svg", picture("#000002")},
                                               {"focus.svg", picture("#000003")},
                                               {"down.svg", picture("#000004")},
                                               {"disabled.svg", picture("#000005")}});
        it = scene->frame[u"it"];
        posted.emplace([this](MSG& message) {
            // Commands stop here and do not reach the window. The first value is 1 if the number
            // is that of the button under test, so a click by the other one would show as 0.
            if (message.message != WM_COMMAND) return false;
            clicks.emplace_back(LOWORD(message.wparam) == GetDlgCtrlID(it), HIWORD(message.wparam));
            return true;
        });
    }
    COLORREF color() { return scene->colorAt(it); }
    std::vector<Click> told() { return std::exchange(clicks, {}); }

    std::optional<SkinScene<UIControlsSkin>> scene;
    std::optional<MessageFilter> posted;
    HWND it;
    std::vector<Click> clicks;
};

constexpr POINT kInside{5, 5};
// Below the button, which is 20 high, but still within the window's 50.
constexpr POINT kOutside{5, 40};

TEST_F(SkinnedButtons, ShowTheirState) {
    show("button='all'");
    MemoryDesktop& desktop = scene->desktop;
    EXPECT_EQ(color(), kUp);
    desktop.moveMouse(kInside);
    EXPECT_EQ(color(), kGlow);
    desktop.press();
    EXPECT_EQ(color(), kDown);
    // The press took the focus, so with the mouse outside, the held button shows focus rather than
    // up. The capture is still there, and coming back shows it down again.
    desktop.moveMouse(kOutside);
    EXPECT_EQ(color(), kFocus);
    desktop.moveMouse(kInside);
    EXPECT_EQ(color(), kDown);
    EnableWindow(it, false);
    EXPECT_EQ(color(), kDisabled);
}

TEST_F(SkinnedButtons, DoWithTheLooksThatTheSkinHas) {
    show("button='two'");
    SetFocus(it);
    EXPECT_EQ(color(), kUp);
    scene->desktop.moveMouse(kInside);
    EXPECT_EQ(color(), kGlow);

    show("button='three'");
    scene->desktop.moveMouse(kInside);
    // This skin button has no glow: under the mouse it stays at rest until the focus gives it a
    // look to fall back on.
    EXPECT_EQ(color(), kUp);
    SetFocus(it);
    EXPECT_EQ(color(), kFocus);
}

TEST_F(SkinnedButtons, ArePressedByMouseKeyboardAndProgram) {
    show("button='all' tabstop='true'");
    MemoryDesktop& desktop = scene->desktop;
    desktop.moveMouse(kInside);
    desktop.press();
    MessageLoop::pump(0);
    // A press alone clicks nothing, nor does a release outside.
    EXPECT_THAT(told(), IsEmpty());
    desktop.moveMouse(kOutside);
    desktop.release();
    MessageLoop::pump(0);
    EXPECT_THAT(told(), IsEmpty());

    desktop.click(kInside);
    desktop.click(kInside);
    // The clicks before gave the button the focus, so the keys go to it.
    desktop.tap(VK_SPACE);
    desktop.tap(VK_RETURN);
    SendMessage(it, BM_CLICK);
    MessageLoop::pump(0);
    EXPECT_THAT(told(), ElementsAre(Click(true, 0), Click(true, 0), Click(true, 0), Click(true, 0),
                                    Click(true, 0)));

    EnableWindow(it, false);
    // SendMessage gets through to a disabled window; the button itself must refuse.
    SendMessage(it, BM_CLICK);
    MessageLoop::pump(0);
    EXPECT_THAT(told(), IsEmpty());
}

TEST_F(SkinnedButtons, TellClicksIntoTheirMenuPartApart) {
    show("button='all' popupRect='true' popupRectLeft='20'");
    scene->desktop.click(kInside);
    scene->desktop.click({30, 5});
    MessageLoop::pump(0);
    EXPECT_THAT(told(), ElementsAre(Click(true, 0), Click(true, TovanButton::kPopupClick)));
}

struct RightHalf : TovanButton {
    RightHalf() { setHitRegion(Region(RECT{20, 0, 40, 20})); }
};

TEST_F(SkinnedButtons, FeelTheMouseOnlyInTheirHitRegion) {
    const XMLWindowFactoryImpl<RightHalf> factory(u"rightHalf");
    show("button='two'", "rightHalf");
    scene->desktop.click(kInside);
    MessageLoop::pump(0);
    // The miss still takes the focus, but this skin button has no focus picture, so it looks at
    // rest.
    EXPECT_EQ(color(), kUp);
    EXPECT_THAT(told(), IsEmpty());
    scene->desktop.click({30, 5});
    // Aims at (20, 0), where the region starts; (0, 0) would miss.
    SendMessage(it, BM_CLICK);
    MessageLoop::pump(0);
    EXPECT_THAT(told(), ElementsAre(Click(true, 0), Click(true, 0)));
}

// Takes the parent's place in answering, as if the tip had changed meanwhile.
struct TipGiver : CWindowImpl {
    const MessageMap& messages() const override {
        static const MessageMap map{onNotify(TTN_GETDISPINFO, &TipGiver::OnGetDispInfo)};
        return map;
    }
    void OnGetDispInfo(NMTTDISPINFO& tip) { tip.text = u"Pause"; }
};

TEST_F(SkinnedButtons, TellScreenReadersTheirLatestTip) {
    show("button='all' useTooltipForReader='true' toolTipText='Play'");
    EXPECT_EQ(GetWindowText(it), u"Play");
    TipGiver parent;
    parent.subclass(scene->frame);
    SendMessage(it, WM_GETOBJECT);
    EXPECT_EQ(GetWindowText(it), u"Pause");
}

TEST_F(SkinnedButtons, AreReachedByTheTabKeyIfTheSkinSaysSo) {
    // OnCreate goes by the tabstop attribute, so a style alone does not make a tab stop.
    show("button='all' style='0x10000'");
    EXPECT_EQ(GetNextDlgTabItem(scene->frame, {}, false), scene->frame[u"other"]);
    show("button='all' tabstop='true'");
    EXPECT_EQ(GetNextDlgTabItem(scene->frame, {}, false), it);
}

TEST_F(SkinnedButtons, OnlyWakeAnInactiveWindow) {
    UIControlsApp app(u"Test");
    app.eatActivationClick = true;
    show("button='all'");
    TestWindow elsewhere(popup({200, 0, 300, 100}));
    SetForegroundWindow(elsewhere);
    // This click only brings the window to the front and is eaten; the next one counts.
    scene->desktop.click(kInside);
    MessageLoop::pump(0);
    EXPECT_THAT(told(), IsEmpty());
    scene->desktop.click(kInside);
    MessageLoop::pump(0);
    EXPECT_THAT(told(), ElementsAre(Click(true, 0)));
}

}  // namespace
}  // namespace tovan::launcher
