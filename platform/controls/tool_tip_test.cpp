/*
 * Tries the tip from outside, with a dialog, one button and a desktop whose mouse and clock the
 * tests move by hand. A test registers a tool, lets the mouse rest and compares the text of the
 * tip window, where an empty text means that no tip is visible.
 */
#include "platform/controls/tool_tip.h"

#include "platform/controls/testing/test_dialog.h"

namespace tovan {
namespace {

constexpr RECT kPlace{10, 10, 110, 40};
// Longer than the 500 ms that a tip waits at first, and far shorter than the 10 seconds it stays.
constexpr DWORD kLongEnough = 600;

class ToolTips : public TestDialog {
  protected:
    /// What the tip shows once the mouse has rested there; empty when it shows none.
    std::u16string tipAt(POINT place) {
        desktop.moveMouse(place);
        return tipAfterRest();
    }
    std::u16string tipAfterRest() {
        desktop.passTime(kLongEnough);
        return IsWindowVisible(tip) ? GetWindowText(tip) : std::u16string();
    }

    const ToolTip tip = ToolTip::create(dialog);
    const HWND button = add(u"BUTTON", kPlace);
    const POINT onButton = middleOf(button);
};

TEST_F(ToolTips, AppearWhereTheMouseRests) {
    EXPECT_TRUE(tip.addTool(TOOLINFO::of(button, u"Eject the disc")));
    desktop.moveMouse(onButton);
    // A fifth of the first delay, so the tip must still be hidden.
    desktop.passTime(100);
    EXPECT_FALSE(IsWindowVisible(tip));
    EXPECT_EQ(tipAfterRest(), u"Eject the disc");
    // The tip must come up without taking the activation from the dialog.
    EXPECT_EQ(GetActiveWindow(), dialog);
    EXPECT_EQ(tipAt({200, 200}), u"");

    EXPECT_NE(tipAt(onButton), u"");
    desktop.press();
    EXPECT_FALSE(IsWindowVisible(tip));
    desktop.release();
    // One pixel further is still the same tool, so the move starts no new delay after the press.
    EXPECT_EQ(tipAt(onButton + POINT{1, 0}), u"");
    EXPECT_FALSE(tip.addTool(TOOLINFO::of(HWND(12345), u"nothing")));
}

TEST_F(ToolTips, SayWhatADisabledButtonIsFor) {
    tip.addTool(TOOLINFO::of(dialog, u"All of it"));
    tip.addTool(TOOLINFO::of(button, u"Remove the selected tracks"));
    EnableWindow(button, false);
    EXPECT_EQ(tipAt(onButton), u"Remove the selected tracks");
    EXPECT_EQ(tipAt({200, 200}), u"All of it");
    // With the button hidden, the same point belongs to the dialog's own tool.
    ShowWindow(button, Show::hide);
    EXPECT_EQ(tipAt(onButton), u"All of it");
}

TEST_F(ToolTips, AskForTheirTextAndMayLoseTheirToolMeanwhile) {
    const TOOLINFO tool = TOOLINFO::of(button, LPSTR_TEXTCALLBACK, dialog);
    int code = TTN_GETDISPINFO;
    bool removes = false;
    dialog.answer = [&](const MSG& m) -> Answer {
        if (m.message != WM_NOTIFY) return passOn();
        auto& header = *reinterpret_cast<NMHDR*>(m.lparam);
        EXPECT_EQ(header.idFrom, button.wparam());
        // Takes the tool away in the middle of the question, while the tip still waits for the
        // answer.
        if (removes) tip.deleteTool(tool);
        if (header.code != code) return passOn();
        if (code == TTN_GETDISPINFO) static_cast<NMTTDISPINFO&>(header).text = u"wide";
        if (code == TTN_GETDISPINFOA) static_cast<NMTTDISPINFOA&>(header).text = "narrow";
        return 0;
    };
    tip.addTool(tool);
    EXPECT_EQ(tipAt(onButton), u"wide");
    // The mouse has to leave in between, because coming back is what makes the tip ask again.
    desktop.moveMouse({200, 200});
    code = TTN_GETDISPINFOA;
    EXPECT_EQ(tipAt(onButton), u"narrow");
    desktop.moveMouse({200, 200});
    removes = true;
    EXPECT_EQ(tipAt(onButton), u"");
}

TEST_F(ToolTips, FollowWhatTheOwnerRelays) {
    tip.addTool({.window = dialog, .id = 3, .rect = {200, 100, 300, 200}, .text = u"Drop here"});
    EXPECT_EQ(tipAt({250, 150}), u"");
    tip.relay({.window = dialog, .message = WM_MOUSEMOVE, .lparam = toParam(POINT{250, 150})});
    tip.relay({.message = WM_LBUTTONUP});
    EXPECT_EQ(tipAfterRest(), u"");
    // x = 10 lies left of the tool's 200 to 300, so this move leaves it and the next one enters it
    // afresh.
    tip.relay({.window = dialog, .message = WM_MOUSEMOVE, .lparam = toParam(POINT{10, 150})});
    tip.relay({.window = dialog, .message = WM_MOUSEMOVE, .lparam = toParam(POINT{250, 150})});
    EXPECT_EQ(tipAfterRest(), u"Drop here");
}

TEST_F(ToolTips, GoWithTheirWindows) {
    tip.addTool(TOOLINFO::of(button, u"Eject the disc"));
    desktop.moveMouse(onButton);
    // The window goes after the delay has begun but before it ends, so the timer finds a tool
    // without a window.
    DestroyWindow(button);
    EXPECT_EQ(tipAfterRest(), u"");
}

TEST_F(ToolTips, BreakLongTexts) {
    tip.addTool(TOOLINFO::of(button, u"A text that is much too long for one line of a tip"));
    tipAt(onButton);
    const SIZE oneLine = GetWindowRect(tip).size();
    // The new width counts from the next time the tip is shown, hence the way out and back.
    desktop.moveMouse({200, 200});
    tip.setMaxWidth(120);
    tipAt(onButton);
    // 120 for the text and 9 of padding on each side make 138 at most, as long as each word fits.
    EXPECT_LT(GetWindowRect(tip).width(), 150);
    // The padding of 12 is in both heights. With lines of 15, one line makes 27 and three make 57,
    // which is more than 54; two lines would not do.
    EXPECT_GT(GetWindowRect(tip).height(), 2 * oneLine.cy);
}

}  // namespace
}  // namespace tovan
