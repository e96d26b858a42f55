/*
 * Drives the launcher's buttons through simulated mouse and keyboard input and checks what a user
 * and the parent window would notice. Each test builds a scene from a line of skin markup, finds
 * its button there under the id "it", and acts on it through the scene's desktop. Results are read
 * back as pixel colours, window text, or the messages that the parent heard. Asking for the heard
 * messages also empties the list, so a second check in the same test sees only what came after the
 * first.
 */
#include <gmock/gmock.h>

#include "launcher/controls/buttons/compound_button.h"
#include "launcher/controls/buttons/icon_button.h"
#include "launcher/controls/buttons/menu_button.h"
#include "launcher/controls/buttons/toggle_button.h"
#include "launcher/skin/font_list.h"
#include "launcher/testing/control_scene.h"
#include "launcher/testing/suite_texts.h"
#include "platform/controls/button.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Key;
using testing::Not;
using testing::Pair;

// Each state has its own colour, so one pixel tells which is shown. There is no downCheck look, so
// a checked box that is held down has no picture of its own.
const std::string kLook =
    "<buttons><look up='redSquare' down='blueSquare' upCheck='greenSquare'/></buttons>";

// The attributes go into the tag as they are, so they must be complete name='value' pairs. The
// points used in the tests count on the size of 60 by 30.
std::string button(const std::string& tag, const std::string& attributes = {}) {
    return "<" + tag + " id='it' button='look' width='60' height='30' " + attributes + "/>";
}

TEST(IconButton, PlacesItsPictureAndFeelsTheMouseOnlyThere) {
    // Each point lies on the picture for that side. An empty side centres it both ways, which
    // gives {30, 15}, half of 60 by 30.
    const std::pair<std::string, POINT> places[] = {{"left", {5, 15}},
                                                    {"right", {55, 15}},
                                                    {"top", {30, 5}},
                                                    {"bottom", {30, 25}},
                                                    {"", {30, 15}}};
    for (const auto& [side, at] : places) {
        ControlScene scene(button("iconButton", "imageAlign='" + side + "'"), kLook);
        EXPECT_EQ(scene.colorAt(scene.frame[u"it"], at), kRed) << side;
        // This corner is outside the picture on every side tried. Exactly one command may be heard
        // afterwards, so a click that counted here would fail the test.
        scene.desktop.click({1, 1});
        scene.desktop.click(at);
        EXPECT_THAT(scene.parent.heard(), ElementsAre(scene.commandOf(u"it"))) << side;
    }
}

TEST(CheckBox, ChangesByClickAndSpaceButNotByEnter) {
    ControlScene scene(button("checkBox"), kLook);
    Button box(scene.frame[u"it"]);
    // The same corner that an icon button ignores: a check box takes clicks on its whole window
    // unless the skin asks for a region.
    scene.desktop.click({1, 1});
    EXPECT_TRUE(box.checked());
    EXPECT_EQ(scene.colorAt(box, {30, 15}), kGreen);
    scene.desktop.tap(VK_RETURN);
    EXPECT_TRUE(box.checked());
    scene.desktop.tap(VK_SPACE);
    EXPECT_FALSE(box.checked());
    // Click, Enter and Space gave one message each, although Enter left the check as it was.
    EXPECT_THAT(scene.parent.heard(), testing::SizeIs(3));
    // SetCheck takes a bool, so 2 counts as checked and is read back as 1.
    SendMessage(box, BM_SETCHECK, 2);
    EXPECT_EQ(SendMessage(box, BM_GETCHECK), 1);
}

TEST(CheckBox, FeelsTheMouseOnlyOnItsPictureIfTheSkinAsks) {
    ControlScene scene(button("checkBox", "createRegion='true'"), kLook);
    // The colour itself is not needed. The hit region is set in Relayout, which works with a DC,
    // so the button is drawn before the mouse is used.
    scene.colorAt(scene.frame[u"it"], {});
    scene.desktop.click({1, 1});
    scene.desktop.click({30, 15});
    EXPECT_THAT(scene.parent.heard(), ElementsAre(scene.commandOf(u"it")));
}

TEST(CheckBoxAndToggleButton, ForgetAPressThatLeavesOrLosesTheMouse) {
    for (const std::string tag : {"checkBox", "toggleButton"}) {
        ControlScene scene(button(tag), kLook);
        // The window is 60 wide, so at x 100 the button is let go outside it.
        scene.drag({5, 5}, {100, 5});
        scene.desktop.release();
        // This press stays inside, but the capture is gone before the release, so it must not
        // count as a click either.
        scene.drag({25, 5}, {26, 5});
        ReleaseCapture();
        scene.desktop.release();
        EXPECT_THAT(scene.parent.heard(), IsEmpty()) << tag;
    }
}

TEST(ToggleButton, StaysDown) {
    ControlScene scene(button("toggleButton", "popupRect='true' popupRectLeft='40'"), kLook);
    auto& toggle = scene.get<TovanToggleBttn>();
    // The popup part begins at x 40, so both clicks at x 50 fall into it. They leave the button
    // down instead of toggling it twice, and the parent hears kPopupClick for each. The click at x
    // 5 is an ordinary one and lets the button up again.
    scene.desktop.click({50, 5});
    scene.desktop.click({50, 25});
    EXPECT_EQ(scene.colorAt(toggle), kBlue);
    scene.desktop.click({5, 5});
    EXPECT_EQ(scene.colorAt(toggle), kRed);
    const auto popup = scene.commandOf(u"it", TovanButton::kPopupClick);
    EXPECT_THAT(scene.parent.heard(), ElementsAre(popup, popup, scene.commandOf(u"it")));

    // One way, the button can go down but not up again. The first Space pushes it down, the second
    // changes nothing and sends no command, hence the single entry below.
    toggle.SetOneWay(true);
    scene.desktop.tap(VK_SPACE);
    scene.desktop.tap(VK_SPACE);
    EXPECT_TRUE(toggle.IsToggled());
    EXPECT_THAT(scene.parent.heard(), ElementsAre(scene.commandOf(u"it")));
}

// Call this before the click that opens the menu. Showing a menu does not return until the menu is
// closed, so the keys have to be waiting by then.
void chooseFirstItem(MemoryDesktop& desktop) {
    desktop.then([&] {
        desktop.tap(VK_DOWN);
        desktop.tap(VK_RETURN);
    });
}

TEST(IconMenuButton, ShowsTheMenuThatItsParentPutsInPlaceOfItsOwn) {
    const SuiteTexts texts;
    ControlScene scene(
        "<iconMenuButton id='it' menuID='4' width='60' height='30'>"
        "<pushButton id='popup.menu' width='20' height='30'/></iconMenuButton>");
    const Menu other = Menu::create();
    other.append({.id = 77, .text = u"Other"});
    // The message carries the address of the button's own menu handle. Writing through it swaps
    // the menu, and the button then shows whatever handle it finds there.
    scene.parent.answers = [&](const MSG& message) {
        if (message.message == TovanIconMenuButton::kMenuOpening) {
            auto& shown = *reinterpret_cast<HMENU*>(message.wparam);
            EXPECT_FALSE(Menu(shown).items().empty());
            shown = other.handle();
        }
        return passOn();
    };
    chooseFirstItem(scene.desktop);
    scene.desktop.click({5, 5});
    // The id 77 exists only in the other menu, so hearing it proves that the replacement was
    // shown.
    EXPECT_THAT(scene.parent.heard(), Contains(Pair(WM_COMMAND, 77)));
    // Disabling a window does not mark its children as disabled; the button has to pass it on to
    // its opener.
    EnableWindow(scene.frame[u"it"], false);
    EXPECT_FALSE(IsWindowEnabled(scene.frame[u"popup.menu"]));
}

/// Its parent offers one item, and leaves the showing to the button.
struct MenuScene : ControlScene {
    explicit MenuScene(const std::string& attributes)
        : ControlScene(button("menuButton", attributes), kLook) {
        parent.answers = [this](const MSG& message) -> Answer {
            const auto* header = reinterpret_cast<NMHDR*>(message.lparam);
            // The message is tested first because only for WM_NOTIFY is lParam known to point to a
            // header. Codes that are not positive, as the common controls use for theirs, are not
            // recorded, nor are requests to draw text.
            if (message.message == WM_NOTIFY && header->hwndFrom == frame[u"it"] &&
                header->code > 0 && header->code != MBN_DRAWTEXT) {
                const auto& record = static_cast<const MenuButtonNotify&>(*header);
                told.push_back(record.code);
                // The ampersand is there to test prefix characters: it must come back as text and
                // not as the mark of an access key.
                if (record.code == MBN_FILL) Menu(record.menu).append({.id = 7, .text = u"R&B"});
            }
            return reflectNotifications().call(frame, message);
        };
    }
    // Codes in the order of their arrival. Nothing here empties the list, so a test checks its
    // whole course at once.
    std::vector<int> told;
};

TEST(MenuButton, ShowsWhatWasChosen) {
    MenuScene scene("staticMenu='true' fixupPrefixChars='true'");
    chooseFirstItem(scene.desktop);
    scene.desktop.click({5, 5});
    EXPECT_EQ(GetWindowText(scene.frame[u"it"]), u"R&B");
    // The second opening is cancelled, so no choice follows its MBN_SHOW. It has no MBN_FILL
    // either, because a static menu is filled once and kept.
    scene.desktop.then([&] { scene.desktop.tap(VK_ESCAPE); });
    scene.desktop.tap(VK_SPACE);
    EXPECT_THAT(scene.told, ElementsAre(MBN_FILL, MBN_SHOW, MBN_CHOSEN, MBN_SHOW));
}

TEST(MenuButton, TakesANumber) {
    MenuScene scene("editable='true' focusRectRight='50' focusRectBottom='30'");
    const HWND it = scene.frame[u"it"];
    // Both clicks lie in the focus rectangle of 50 by 30, where they lead to editing. No menu code
    // is recorded in this test.
    scene.desktop.click({5, 5});
    scene.desktop.click({25, 15});
    // The letter is dropped and the digits stay, which leaves 12.
    scene.desktop.type(u"1x2");
    scene.desktop.tap(VK_RETURN);
    EXPECT_EQ(GetWindowText(it), u"12");

    scene.desktop.tap(VK_F2);
    scene.desktop.type(u"3");
    // Escape gives up the 3 and reports nothing, which is why three edits end in only two
    // MBN_EDITED.
    scene.desktop.tap(VK_ESCAPE);
    EXPECT_EQ(GetWindowText(it), u"12");

    scene.desktop.tap(VK_F2);
    scene.desktop.type(u"4");
    // A click outside the button accepts the entry as Enter does. The text is then 4 and not 124,
    // so typing after F2 replaces the old number, and the edit window is gone.
    scene.desktop.click({200, 100});
    EXPECT_EQ(GetWindowText(it), u"4");
    EXPECT_FALSE(GetFirstChild(it));
    EXPECT_THAT(scene.told, ElementsAre(MBN_EDITED, MBN_EDITED));
}

TEST(FontButton, OffersTheInstalledFamilies) {
    ControlScene scene(button("fontButton"), kLook);
    scene.reflect();
    const auto& families = FontList::instance().GetFonts();
    // An assertion that ends the test, since front() must not be called on an empty list.
    ASSERT_FALSE(families.empty());
    chooseFirstItem(scene.desktop);
    scene.desktop.click({5, 5});
    EXPECT_EQ(GetWindowText(scene.frame[u"it"]), families.front().logFont.face);
}

TEST(FontButton, HasItsParentDrawTheMenuAroundTheMouse) {
    constexpr POINT kMouse{5, 180};
    ControlScene scene(button("fontButton", "offsetTop='170'"), kLook);
    const auto families = static_cast<LONG>(FontList::instance().GetFonts().size());
    // The button now names the first family, so that family's item should be the checked one.
    SetWindowText(scene.frame[u"it"], FontList::instance().GetFonts().front().logFont.face);
    std::map<LPARAM, UINT> drawn;
    scene.parent.answers = [&](const MSG& message) -> Answer {
        if (message.message == WM_MEASUREITEM) {
            auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(message.lparam);
            item.width = 400;
            // With items one unit high, the menu's height is about the number of families, and the
            // tolerance of 10 leaves room for its frame.
            item.height = 1;
        } else if (message.message == WM_DRAWITEM) {
            const auto& item = *reinterpret_cast<DRAWITEMSTRUCT*>(message.lparam);
            // Buttons are drawn by their owner through the same message, so only menu items count.
            // A later drawing of an item replaces its earlier state.
            if (item.type == ODT_MENU) drawn[item.data] = item.state;
        }
        return reflectNotifications().call(scene.frame, message);
    };
    scene.desktop.then([&] { scene.desktop.tap(VK_DOWN); });
    scene.desktop.then([&] {
        // Items are 400 wide, so a point 350 to the right of the mouse is still on the menu.
        const HWND menu = WindowFromPoint(kMouse + POINT{350, 0});
        const RECT place = GetWindowRect(menu);
        EXPECT_NEAR(place.height(), families, 10);
        // A menu 100 high starts at 180 - 50 = 130. One 400 high would start at -20 and is held at
        // 0.
        EXPECT_EQ(place.top, std::max<LONG>(0, kMouse.y - place.height() / 2));
        // Paints what is still pending, so that the selected item is drawn before Escape closes
        // the menu.
        UpdateWindow(menu);
        scene.desktop.tap(VK_ESCAPE);
    });
    scene.desktop.click(kMouse);
    EXPECT_THAT(drawn, Contains(Pair(1, ODS_CHECKED | ODS_SELECTED)));
}

/// Two areas of 20 units with neighbouring commands, and as much of nothing.
struct CompoundScene : ControlScene {
    // The first area glows red and turns blue when held; the second glows green and is red when
    // focused. From x 40 on the mask is transparent, so a point there belongs to no button.
    CompoundScene()
        : ControlScene(
              "<multiButton id='it' style='0x10000' mask='mask' width='60' height='20'>"
              "<mbRegion color='red' commandID='1' glow='redSquare' down='blueSquare'/>"
              "<mbRegion color='green' commandID='2' glow='greenSquare' focus='redSquare'/>"
              "</multiButton><pushButton id='next' tabstop='true'/>",
              "<bitmaps><mask file='mask.svg' alpha='true'/></bitmaps>",
              {{"mask.svg",
                "<svg xmlns='http://www.w3.org/2000/svg' width='60' height='20'>"
                "<rect width='20' height='20' fill='#f00'/>"
                "<rect x='20' width='20' height='20' fill='#0f0'/></svg>"}}) {}
};

TEST(CompoundButton, ClicksOnlyWhereThePressBegan) {
    constexpr UINT kHot = TovanCompoundButton::kHotChanged;
    CompoundScene scene;
    const HWND it = scene.frame[u"it"];
    scene.drag({5, 5}, {6, 5});
    EXPECT_EQ(scene.colorAt(it), kBlue);
    // Area 1 is still the pressed one, so it glows red although the mouse is over area 2. Released
    // there, nothing is posted, and area 2 shows its green glow.
    scene.desktop.moveMouse({25, 5});
    EXPECT_EQ(scene.colorAt(it), kRed);
    scene.desktop.release();
    EXPECT_EQ(scene.colorAt(it), kGreen);
    // The press begins in area 2, which is hot already, so no message comes for it. Leaving gives
    // 0, returning gives 2, and the release there posts the command.
    scene.drag({35, 15}, {45, 5});
    scene.desktop.moveMouse({25, 5});
    scene.desktop.release();
    EXPECT_THAT(scene.parent.heard(), ElementsAre(Pair(kHot, 1), Pair(kHot, 2), Pair(kHot, 0),
                                                  Pair(kHot, 2), Pair(WM_COMMAND, 2)));

    scene.drag({5, 5}, {6, 5});
    // Losing the capture ends the press. The mouse is still over area 1, which goes back from blue
    // to its red glow.
    ReleaseCapture();
    EXPECT_EQ(scene.colorAt(it), kRed);
    scene.desktop.release();
    EXPECT_THAT(scene.parent.heard(), Not(Contains(Key(WM_COMMAND))));
}

TEST(CompoundButton, IsWalkedThroughByTheTabKey) {
    CompoundScene scene;
    SetFocus(scene.frame[u"it"]);
    // Enter gives command 1, Tab goes to the second area, Enter gives command 2, and the last Tab
    // leaves the window.
    for (const int key : {VK_RETURN, VK_TAB, VK_RETURN, VK_TAB}) scene.desktop.tap(key);
    EXPECT_EQ(GetFocus(), scene.frame[u"next"]);
    // Coming back with Shift held starts at the last area, so Space gives command 2 again.
    scene.desktop.tap(VK_TAB, {VK_SHIFT});
    scene.desktop.tap(VK_SPACE);
    EXPECT_THAT(scene.parent.heard(),
                ElementsAre(Pair(WM_COMMAND, 1), Pair(WM_COMMAND, 2), Pair(WM_COMMAND, 2)));
}

}  // namespace
}  // namespace tovan::launcher
