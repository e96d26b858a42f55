/*
 * Checks how dialog keys move the focus, press buttons or are left to a control. Strokes enter
 * through the desktop in memory and meet the fixture's filter, where IsDialogMessage() may take
 * them before a window does. The frame holds 1, the panel 2 and 5, and the panel holds 3 and 4;
 * focused() tells by these numbers where the keyboard has gone.
 */
#include <gmock/gmock.h>

#include "platform/window/input.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

using testing::ElementsAre;

constexpr UINT BM_CLICK = 0x00F5;

/// A frame that is used like a dialog, with some controls on a panel inside.
class DialogKeys : public testing::Test {
  protected:
    static CREATESTRUCT control(HWND parent, int id, DWORD style = WS_TABSTOP) {
        CREATESTRUCT description = child(parent, {0, 0, 10, 10}, id);
        description.style |= style;
        return description;
    }
    static CREATESTRUCT panelIn(HWND parent) {
        CREATESTRUCT description = control(parent, 2);
        // Makes Tab go to the controls inside instead of stopping at the panel itself.
        description.exStyle = WS_EX_CONTROLPARENT;
        return description;
    }
    int focused() const { return GetDlgCtrlID(GetFocus()); }

    MemoryDesktop desktop;
    TestWindow frame{popup({0, 0, 100, 100})};
    TestWindow first{control(frame, 1)};
    TestWindow panel{panelIn(frame)};
    TestWindow inside{control(panel, 3)};
    TestWindow insideToo{control(panel, 4)};
    TestWindow last{control(frame, 5)};
    // Declared last, so that it is gone before the frame it refers to.
    MessageFilter filter{[this](MSG& message) { return IsDialogMessage(frame, message); }};
};

TEST_F(DialogKeys, TabGoesThroughPanelsAndRoundAndPastWhatIsClosed) {
    EnableWindow(insideToo, false);
    std::vector<int> visited;
    // With no focus yet, the first Tab leads to 1. Then come 3 inside the panel and 5, as 4 is
    // disabled, and the fourth goes round to 1.
    for (int i = 0; i < 4; ++i) {
        desktop.tap(VK_TAB);
        visited.push_back(focused());
    }
    EXPECT_THAT(visited, ElementsAre(1, 3, 5, 1));
    desktop.tap(VK_TAB, {VK_SHIFT});
    EXPECT_EQ(focused(), 5);
    // Hiding the panel takes 3 out as well, so that going back from 5 leads to 1.
    ShowWindow(panel, Show::hide);
    desktop.tap(VK_TAB, {VK_SHIFT});
    EXPECT_EQ(focused(), 1);

    EXPECT_EQ(GetNextDlgTabItem(frame, {}, false), first);
    EXPECT_EQ(GetNextDlgTabItem(frame, {}, true), last);
    // The order of the Tab key is that of the windows.
    SetWindowPos(last, HWND_TOP, {}, SWP_NOMOVE | SWP_NOSIZE);
    EXPECT_EQ(GetNextDlgTabItem(frame, {}, false), last);
}

TEST_F(DialogKeys, ShowTheFocusOnceTheyAreUsed) {
    SendMessage(frame, WM_UPDATEUISTATE, MAKELONG(UIS_SET, UISF_HIDEFOCUS));
    // Made after the state was set on the frame, it still has it, taken over from its parents. The
    // first Tab then clears it here too, without the focus coming to this window.
    TestWindow late(control(panel, 6));
    EXPECT_EQ(SendMessage(late, WM_QUERYUISTATE), UISF_HIDEFOCUS);
    desktop.tap(VK_TAB);
    EXPECT_EQ(SendMessage(late, WM_QUERYUISTATE), 0);
}

TEST_F(DialogKeys, AreLeftToControlsThatWantThem) {
    SetFocus(first);
    first.answer = [](const MSG& m) {
        return m.message == WM_GETDLGCODE ? Answer(DLGC_WANTTAB | DLGC_WANTARROWS) : passOn();
    };
    first.messages.clear();
    desktop.tap(VK_TAB);
    desktop.tap(VK_RIGHT);
    EXPECT_EQ(focused(), 1);
    EXPECT_THAT(first.taken({WM_KEYDOWN}), ElementsAre(WM_KEYDOWN, WM_KEYDOWN));
}

TEST_F(DialogKeys, ArrowsStayInTheGroup) {
    // A group reaches from one WS_GROUP to the next, so 10 and 11 form one and 12 begins another.
    // Down from 11 therefore returns to 10, and Left from 10 goes round to 11.
    TestWindow a(control(panel, 10, WS_GROUP));
    TestWindow b(control(panel, 11, 0));
    TestWindow next(control(panel, 12, WS_GROUP));
    SetFocus(a);
    desktop.tap(VK_DOWN);
    EXPECT_EQ(focused(), 11);
    desktop.tap(VK_DOWN);
    EXPECT_EQ(focused(), 10);
    desktop.tap(VK_LEFT);
    EXPECT_EQ(focused(), 11);
}

TEST_F(DialogKeys, EnterAndEscapePressTheirButtons) {
    std::vector<int> commands;
    frame.answer = [&](const MSG& m) {
        if (m.message == WM_COMMAND) commands.push_back(LOWORD(m.wparam));
        return passOn();
    };
    SetFocus(last);
    // The focused control does not call itself a button yet, so Enter sends the frame command 1
    // and Escape command 2, the usual numbers of OK and Cancel.
    desktop.tap(VK_RETURN);
    desktop.tap(VK_ESCAPE);
    EXPECT_THAT(commands, ElementsAre(1, 2));
    last.answer = [](const MSG& m) {
        return m.message == WM_GETDLGCODE ? Answer(DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON) : passOn();
    };
    desktop.tap(VK_RETURN);
    EXPECT_THAT(last.taken({BM_CLICK}), ElementsAre(BM_CLICK));
}

TEST_F(DialogKeys, UnderlinedLettersLeadToTheirControls) {
    // The double && stands for a plain ampersand, so the underlined letter is C and S leads
    // nowhere. As a label takes no focus, Alt+C goes on to the next control, which is 3 in the
    // panel.
    SetWindowText(first, u"Save && &close");
    first.answer = [](const MSG& m) {
        return m.message == WM_GETDLGCODE ? Answer(DLGC_STATIC) : passOn();
    };
    SetFocus(last);
    desktop.tap('C', {VK_MENU});
    EXPECT_EQ(focused(), 3);
    desktop.tap('S', {VK_MENU});
    EXPECT_EQ(focused(), 3);
}

}  // namespace
}  // namespace tovan
