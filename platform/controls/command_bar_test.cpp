#include "platform/controls/command_bar.h"

#include "platform/controls/testing/test_dialog.h"

namespace tovan {
namespace {

using testing::ElementsAre;
using testing::Pair;

constexpr UINT kOpen = 10;
constexpr UINT kZoom = 20;
constexpr UINT kHelp = 30;

class CommandBars : public TestDialog {
  protected:
    CommandBars() {
        Menu file = Menu::create();
        file.append({.id = kOpen, .text = u"&Open"});
        Menu view = Menu::create();
        view.append({.id = kZoom, .text = u"&Zoom"});
        menu.append({.text = u"&File", .popup = file});
        menu.append({.text = u"&View", .popup = view});
        menu.append({.id = kHelp, .text = u"&Help"});
        bar.create(child(dialog, {0, 0, 400, 30}));
        bar.attachMenu(menu);
    }

    POINT button(int index) const {
        const RECT place = Toolbar(bar).itemRect(index);
        return ClientToScreen(bar, {place.left + 5, place.top + 5});
    }
    /// What is chosen when a menu is opened by `open` and used by `steps`.
    std::vector<Command> chosen(const std::function<void()>& open, std::function<void()> steps) {
        desktop.then(std::move(steps));
        open();
        MessageLoop::pump(0);
        return told();
    }

    Menu menu = Menu::create();
    CommandBar bar;
};

TEST_F(CommandBars, OpenTheirMenusByMouse) {
    EXPECT_THAT(chosen([&] { desktop.click(button(0)); },
                       [&] {
                           desktop.click(button(0) + POINT{0, 40});
                       }),
                ElementsAre(Command(kOpen, 0)));
    // From one to the next, and back to none.
    EXPECT_THAT(chosen([&] { desktop.click(button(0)); },
                       [&] {
                           desktop.moveMouse(button(1));
                           desktop.then([&] { desktop.click(button(1) + POINT{0, 40}); });
                       }),
                ElementsAre(Command(kZoom, 0)));
    EXPECT_THAT(chosen([&] { desktop.click(button(1)); }, [&] { desktop.click(button(1)); }),
                ElementsAre());
    EXPECT_EQ(GetCapture(), HWND());
    desktop.click(button(2));
    EXPECT_THAT(told(), ElementsAre(Command(kHelp, 0)));
}

TEST_F(CommandBars, OpenTheirMenusByKeyboard) {
    const HWND field = add(u"BUTTON", {0, 100, 50, 130}, WS_TABSTOP);
    SetFocus(field);
    EXPECT_THAT(chosen([&] { desktop.tap('V', {VK_MENU}); }, [&] { desktop.tap(VK_RETURN); }),
                ElementsAre(Command(kZoom, 0)));

    desktop.tap(VK_MENU);
    EXPECT_EQ(GetFocus(), bar);
    desktop.tap(VK_RIGHT);
    EXPECT_THAT(chosen([&] { desktop.tap(VK_DOWN); },
                       [&] {
                           desktop.tap(VK_LEFT);
                           desktop.then([&] { desktop.tap(VK_RETURN); });
                       }),
                ElementsAre(Command(kOpen, 0)));
    EXPECT_EQ(GetFocus(), field);

    desktop.tap(VK_F10);
    desktop.tap(VK_ESCAPE);
    EXPECT_EQ(GetFocus(), field);
    desktop.tap('X', {VK_MENU});
    EXPECT_EQ(GetFocus(), field);

    // They leave with Alt+Tab, which another program hears, and come back to a question.
    desktop.pressKey(VK_MENU);
    std::optional<TestWindow> question(popup({0, 0, 50, 50}));
    desktop.pressKey(VK_MENU);
    desktop.pressKey('K');
    question.reset();
    SetActiveWindow(dialog);
    desktop.releaseKey(VK_MENU);
    desktop.releaseKey('K');
    EXPECT_EQ(GetFocus(), field);
}

TEST_F(CommandBars, TellTheFrameBeforeAMenuOpens) {
    std::vector<std::pair<UINT, int>> told;
    dialog.answer = [&](const MSG& m) {
        if (m.message == WM_MENUSELECT && HMENU::from(m.lparam) == menu.handle()) {
            told.emplace_back(m.message, LOWORD(m.wparam));
            menu.popupAt(0).insert(0, {.id = 11, .text = u"Recent"});
        }
        if (m.message == WM_INITMENUPOPUP) told.emplace_back(m.message, LOWORD(m.lparam));
        if (m.message == WM_COMMAND) told.emplace_back(m.message, LOWORD(m.wparam));
        return passOn();
    };
    chosen([&] { desktop.tap('F', {VK_MENU}); }, [&] { desktop.tap(VK_RETURN); });
    EXPECT_THAT(
        told, ElementsAre(Pair(WM_MENUSELECT, 0), Pair(WM_INITMENUPOPUP, 0), Pair(WM_COMMAND, 11)));
}

TEST_F(CommandBars, FollowTheirMenu) {
    menu.removeAt(0);
    menu.items()[0].text = u"&Tools";
    UpdateWindow(bar);
    EXPECT_EQ(Toolbar(bar).buttonCount(), 2);
    EXPECT_EQ(Toolbar(bar).button(0)->text, u"&Tools");
}

}  // namespace
}  // namespace tovan
