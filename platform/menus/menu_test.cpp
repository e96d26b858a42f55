/*
 * Drives menus with simulated keys, clicks and time, and checks which command comes back and what
 * the owner window hears of it. TrackPopupMenu() returns once the menu is closed, so the steps for
 * an open menu are queued with desktop.then() before the call and run from the message loop inside
 * of it. Except for the system menu's test, the tests work on the menu of fileMenu(), whose order,
 * disabled item and separator decide the expected answers.
 */
#include "platform/menus/menu.h"

#include <gmock/gmock.h>

#include "platform/menus/accelerators.h"
#include "platform/menus/system_menu.h"
#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

using testing::ElementsAre;
using testing::Pair;

constexpr UINT kOpen = 1;
constexpr UINT kSave = 2;
constexpr UINT kEject = 3;
constexpr UINT kExit = 4;
constexpr UINT kFirstDrive = 10;
constexpr UINT kSecondDrive = 11;

// By position: 0 Open, 1 Save, which is disabled, 2 the separator, 3 Eject, which opens the two
// drives, 4 Exit. The tests count on these positions and on the letters: E leads to Eject in this
// menu and to the second drive in the inner one.
Menu fileMenu() {
    const Menu drives = Menu::create();
    drives.append({.id = kFirstDrive, .text = u"&D:"});
    drives.append({.id = kSecondDrive, .text = u"&E:"});
    const Menu menu = Menu::create();
    menu.append({.id = kOpen, .text = u"&Open\tCtrl+O"});
    menu.append({.id = kSave, .text = u"&Save", .enabled = false});
    menu.append({.separator = true});
    menu.append({.id = kEject, .text = u"&Eject", .popup = drives});
    menu.append({.id = kExit, .text = u"E&xit"});
    return menu;
}

TEST(Menus, AreChangedThroughThoseThatTheyOpen) {
    const Menu menu = fileMenu();
    // find() looks into the inner menus too, and copies of a Menu share their items, so the change
    // shows through popupAt(3).
    menu.find(kSecondDrive)->text = u"F:";
    EXPECT_EQ(menu.popupAt(3).items()[1].text, u"F:");
    EXPECT_TRUE(menu.remove(kFirstDrive));
    EXPECT_FALSE(menu.remove(kFirstDrive));
    EXPECT_EQ(menu.popupAt(3).items().size(), 1u);

    // An item that is given a menu keeps its text, and what is then added through popupAt(1) lands
    // in that same menu, where find() meets it.
    menu.find(kSave)->popup = Menu::create();
    EXPECT_EQ(menu.items()[1].text, u"&Save");
    menu.popupAt(1).append({.id = 20});
    EXPECT_TRUE(menu.find(20));
    // A position past the end puts the item last.
    menu.insert(100, {.id = 21});
    EXPECT_EQ(menu.items().back().id, 21u);

    // Positions out of range give the menu that is none, on which find() and append() may still be
    // called.
    EXPECT_FALSE(menu.popupAt(99));
    EXPECT_FALSE(menu.popupAt(99).find(1));
    menu.popupAt(-1).append({.id = 1});
}

/// A window whose user opens a menu at its corner.
class OpenMenus : public testing::Test {
  protected:
    static constexpr POINT kCorner{100, 100};
    /// Inside the first item, and from one to the next.
    static constexpr POINT kFirst{150, 120};
    // The first row spans 105 to 135 on the screen. Steps of 30 from 120 give 120, 150, 180 and
    // 210, which lie in Open, Save, Eject and Exit: the separator is only 9 high and shifts the
    // later rows too little to matter.
    static constexpr LONG kRow = 30;

    int choose(std::function<void()> steps, UINT flags = TPM_RETURNCMD) {
        // The tracker measures movement from where the mouse is at the start, so that place has to
        // be known.
        desktop.moveMouse(kCorner);
        desktop.then(std::move(steps));
        return TrackPopupMenu(menu, flags, kCorner, frame);
    }
    // The keys are copied into a vector because the array behind an initializer_list is gone by
    // the time the steps run.
    std::function<void()> keys(std::initializer_list<int> pressed) {
        return [this, pressed = std::vector(pressed)] {
            for (const int key : pressed) desktop.tap(key);
        };
    }
    /// The items but for the line between them.
    static POINT row(int index) { return kFirst + POINT{0, index * kRow}; }

    // Declared before the window, so that it exists first and is destroyed last.
    MemoryDesktop desktop;
    TestWindow frame{popup({50, 50, 800, 700})};
    Menu menu = fileMenu();
};

TEST_F(OpenMenus, AreUsedByKeyboard) {
    // Down twice goes from Open to Eject, past the disabled item and the separator. Up with
    // nothing selected gives the last item, and down from the last wraps to the first. A letter
    // that fits one item chooses it at once; S finds nothing, as Save is disabled. Escape closes
    // one menu at a time, so it takes two once Eject has opened its own.
    const struct {
        std::vector<int> keys;
        UINT chosen;
    } cases[] = {
        {{VK_DOWN, VK_RETURN}, kOpen},
        {{VK_DOWN, VK_DOWN, VK_RIGHT, VK_DOWN, VK_RETURN}, kSecondDrive},
        {{VK_UP, VK_RETURN}, kExit},
        {{VK_END, VK_DOWN, VK_RETURN}, kOpen},
        {{VK_DOWN, VK_DOWN, VK_RETURN, VK_LEFT, VK_DOWN, VK_RETURN}, kExit},
        {{'X'}, kExit},
        {{'E', 'E'}, kSecondDrive},
        {{'S', VK_DOWN, VK_RETURN}, kOpen},
        {{VK_DOWN, VK_ESCAPE}, 0},
        {{'E', VK_ESCAPE, VK_ESCAPE}, 0},
        {{VK_DOWN, VK_F10}, 0},
    };
    for (const auto& [pressed, chosen] : cases) {
        const auto type = [&] {
            for (const int key : pressed) desktop.tap(key);
        };
        EXPECT_EQ(choose(type), static_cast<int>(chosen)) << testing::PrintToString(pressed);
    }
}

TEST_F(OpenMenus, AreUsedByMouse) {
    EXPECT_EQ(choose([&] { desktop.click(row(0)); }), static_cast<int>(kOpen));
    // The click on Save leaves the menu open, so the right click that follows still belongs to the
    // menu.
    EXPECT_EQ(choose([&] {
                  desktop.click(row(1));
                  desktop.click(row(3), MouseButton::right);
              }),
              static_cast<int>(kExit))
        << "a disabled item does nothing";
}

TEST_F(OpenMenus, ChooseNothingByTheClickThatOpensThem) {
    // This point lies within the first row once the menu is open. Letting go there would choose
    // Open if no movement were asked for; row(3) is 100 further down, so the second release
    // counts.
    desktop.moveMouse(kCorner + POINT{10, 10});
    desktop.press();
    desktop.then([&] {
        desktop.release();
        desktop.moveMouse(row(3));
        desktop.release();
    });
    EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, kCorner, frame), static_cast<int>(kExit));
}

TEST_F(OpenMenus, OpenOthersWhereTheMouseRests) {
    // With the clock stopped, time moves by passTime(), so the state before and after the wait can
    // both be seen.
    desktop.stopClock();
    const int chosen = choose([&] {
        const auto menusAt = [&](POINT point) { return GetWindowRect(WindowFromPoint(point)); };
        const RECT first = menusAt(row(0));
        const POINT beside{first.right + 20, row(2).y};
        desktop.moveMouse(row(2));
        EXPECT_EQ(WindowFromPoint(beside), frame);
        desktop.passTime(1000);
        EXPECT_NE(WindowFromPoint(beside), frame);
        // On the way there the mouse may cross another item.
        desktop.moveMouse(row(3));
        // Crossing Exit has begun a wait that would close the drives. Arriving there before it
        // ends stops it, so they are still open a second later.
        desktop.moveMouse(beside);
        desktop.passTime(1000);
        desktop.click(beside);
    });
    EXPECT_EQ(chosen, static_cast<int>(kFirstDrive));
}

TEST_F(OpenMenus, LetAClickElsewhereThrough) {
    TestWindow button(child(frame, {0, 0, 20, 20}));
    // The frame starts at 50, 50, so the button reaches to 70, clear of the menu at 100. The press
    // closes the menu first and then still reaches the button ahead of its release.
    EXPECT_EQ(choose([&] { desktop.click({55, 55}); }), 0);
    MessageLoop::pump(0);
    EXPECT_THAT(button.taken({WM_LBUTTONDOWN, WM_LBUTTONUP}),
                ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP));
}

TEST_F(OpenMenus, CloseWhenTheUserIsTakenElsewhere) {
    EXPECT_EQ(choose([&] { desktop.switchTo({}); }), 0);
    desktop.switchTo(frame);
    EXPECT_EQ(choose([&] { SendMessage(frame, WM_CANCELMODE); }), 0);
    EXPECT_EQ(choose([&] { deliver(CloseEvent{WindowFromPoint(row(0))}); }), 0);
    EXPECT_EQ(choose([&] { EnableWindow(frame, false); }), 0);
    EnableWindow(frame, true);
    EXPECT_EQ(choose([&] {
                  EnableWindow(frame, false);
                  // The tracker hides its menus when a message passes it, so one is posted for the
                  // inner pump to bring. The menu's own loop cannot end before this step returns.
                  PostMessage(frame, WM_NULL);
                  MessageLoop::pump(0);
                  EXPECT_FALSE(WindowFromPoint(row(0))) << "behind a dialog";
              }),
              0);
    EnableWindow(frame, true);
    // Quitting closes the menu without using up the quit: the loop outside still ends with 7.
    EXPECT_EQ(choose([] { PostQuitMessage(7); }), 0);
    EXPECT_EQ(MessageLoop::run(), 7);
}

TEST_F(OpenMenus, TellTheOwnerWhatOpensAndWhatIsChosen) {
    std::vector<std::pair<UINT, int>> told;
    // Removing Open at the first notice moves Eject from position 3 to 2, which is what the later
    // messages tell. The command is posted, so it comes after the notice that the menus are
    // closed.
    frame.answer = [&](const MSG& m) {
        const int what = LOWORD(m.wparam);
        if (m.message == WM_MENUSELECT || m.message == WM_COMMAND)
            told.emplace_back(m.message, what);
        if (m.message == WM_INITMENUPOPUP) {
            told.emplace_back(m.message, LOWORD(m.lparam));
            // Menus may be made when they are needed, and change while they are seen.
            if (HMENU::from(m.wparam) == menu.handle()) menu.removeAt(0);
        }
        return passOn();
    };
    EXPECT_EQ(choose(keys({VK_DOWN, VK_RIGHT, VK_RETURN}), 0), static_cast<int>(kFirstDrive));
    MessageLoop::pump(0);
    EXPECT_THAT(told, ElementsAre(Pair(WM_INITMENUPOPUP, 0), Pair(WM_MENUSELECT, 2),
                                  Pair(WM_INITMENUPOPUP, 2), Pair(WM_MENUSELECT, kFirstDrive),
                                  Pair(WM_MENUSELECT, 0), Pair(WM_COMMAND, kFirstDrive)));
    told.clear();
    // An open menu works on its own copy of the items: emptying the original changes nothing for
    // it, and End and Return still choose Exit. Opened again, the menu has no items and the answer
    // is 0 at once.
    EXPECT_EQ(choose(
                  [&] {
                      while (!menu.items().empty()) menu.removeAt(0);
                      desktop.tap(VK_END);
                      desktop.tap(VK_RETURN);
                  },
                  TPM_RETURNCMD | TPM_NONOTIFY),
              static_cast<int>(kExit));
    EXPECT_TRUE(told.empty());
    EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, kCorner, frame), 0);
}

TEST_F(OpenMenus, ScrollWhenTheyAreLongerThanTheScreen) {
    for (UINT id = 100; id < 200; ++id) menu.append({.id = id, .text = u"Font"});
    EXPECT_EQ(choose([&] {
                  desktop.tap(VK_END);
                  const HWND open = WindowFromPoint(kFirst);
                  const RECT place = GetWindowRect(open);
                  EXPECT_EQ(place.intersected(desktop.screen().workArea), place);
                  // After End the last row stands at the bottom above a margin of 5, so 10 above
                  // the edge hits item 199.
                  desktop.click({kFirst.x, place.bottom - 10});
              }),
              199);
}

TEST(Accelerators, GiveCommandsWhileTheWindowTakesInput) {
    MemoryDesktop desktop;
    TestWindow frame(popup({0, 0, 100, 100}));
    // Commands 5 and 6 are not in the menu and are sent regardless. F2 has the number of Save and
    // gives nothing until that item is enabled.
    const AcceleratorTable keys{{.key = 'S', .ctrl = true, .command = 5},
                                {.key = VK_F1, .command = 6},
                                {.key = VK_F2, .command = kSave}};
    const Menu menu = fileMenu();
    const MessageFilter filter(
        [&](const MSG& message) { return TranslateAccelerator(frame, keys, message, menu); });
    std::vector<DWORD> commands;
    frame.answer = [&](const MSG& m) {
        if (m.message == WM_COMMAND) commands.push_back(static_cast<DWORD>(m.wparam));
        return passOn();
    };
    desktop.tap('S', {VK_CONTROL});
    desktop.tap('S', {VK_CONTROL, VK_SHIFT});
    desktop.tap(VK_F1);
    desktop.tap(VK_F2);
    menu.find(kSave)->enabled = true;
    desktop.tap(VK_F2);
    EnableWindow(frame, false);
    desktop.tap(VK_F1);
    // The 1 in the high word marks a command that came from a key.
    EXPECT_THAT(commands, ElementsAre(MAKELONG(5, 1), MAKELONG(6, 1), MAKELONG(kSave, 1)));
}

TEST(SystemMenus, FollowTheirWindow) {
    MemoryDesktop desktop;
    CREATESTRUCT description = popup({0, 0, 100, 100});
    description.style |= WS_MAXIMIZEBOX;
    TestWindow frame(description);
    const TestWindow fixed(popup({0, 0, 100, 100}));
    const auto offered = [](HWND window) {
        std::vector<UINT> ids;
        for (const UINT id : {SC_RESTORE, SC_MOVE, SC_SIZE, SC_MINIMIZE, SC_MAXIMIZE, SC_CLOSE})
            if (GetSystemMenu(window).find(id)->enabled) ids.push_back(id);
        return ids;
    };
    EXPECT_THAT(offered(fixed), ElementsAre(SC_MOVE, SC_CLOSE));
    EXPECT_THAT(offered(frame), ElementsAre(SC_MOVE, SC_SIZE, SC_MAXIMIZE, SC_CLOSE));
    // What a program changes in its system menu has to outlast the update that maximizing brings.
    GetSystemMenu(frame).find(SC_CLOSE)->isDefault = false;
    SendMessage(frame, WM_SYSCOMMAND, SC_MAXIMIZE);
    EXPECT_THAT(offered(frame), ElementsAre(SC_RESTORE, SC_CLOSE));
    EXPECT_FALSE(GetSystemMenu(frame).find(SC_CLOSE)->isDefault);

    bool system = false;
    frame.answer = [&](const MSG& m) {
        if (m.message == WM_INITMENUPOPUP) system = HIWORD(m.lparam) != 0;
        return passOn();
    };
    desktop.then([&] { desktop.type(u"c"); });
    EXPECT_EQ(TrackPopupMenu(GetSystemMenu(frame), TPM_RETURNCMD, {}, frame),
              static_cast<int>(SC_CLOSE));
    EXPECT_TRUE(system);
}

}  // namespace
}  // namespace tovan
