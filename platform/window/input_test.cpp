/*
 * Plays a user at a MemoryDesktop and checks which windows hear of mouse and keys, and who gets
 * focus, capture and foreground. Input comes from calls to the desktop, or from deliver(), whose
 * events wait for MessageLoop::pump(). A TestWindow records its messages, and its answer may step
 * in before the usual handling. What taken() has returned is gone from the record, so the next
 * call tells only what came since. Many tests rest on the limits in activation.cpp: 500 ms to
 * notice, 2000 ms to read, 1000 ms for the consequence of an act, 16 pixels for a new aim.
 */
#include "platform/window/input.h"

#include <gmock/gmock.h>

#include "platform/window/input_pause.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/memory_desktop.h"
#include "platform/window/scroll_bar.h"
#include "platform/window/testing/test_window.h"

namespace tovan {
namespace {

using testing::ElementsAre;

class Input : public testing::Test {
  protected:
    // Declared before the frame, so that it is there when the window is created and still there
    // when it is destroyed. The frame covers only a quarter of it, which leaves room for places
    // outside all windows, such as {300, 5}.
    MemoryDesktop desktop{{400, 400}};
    TestWindow frame{popup({0, 0, 200, 200})};
};

TEST_F(Input, ClicksReachTheInnermostWindowInItsCoordinates) {
    TestWindow button(child(frame, {10, 20, 60, 70}));
    desktop.click({15, 30});
    EXPECT_EQ(GetMessagePos(), (POINT{15, 30}));
    const MSG& press = *std::ranges::find(button.messages, WM_LBUTTONDOWN, &MSG::message);
    // The press at {15, 30} less the button's corner at {10, 20} gives {5, 10}. GetMessagePos()
    // above stays in screen coordinates.
    EXPECT_EQ(pointFromParam(press.lparam), (POINT{5, 10}));
    EXPECT_EQ(press.wparam, MK_LBUTTON);
    EXPECT_THAT(button.taken({WM_LBUTTONDOWN, WM_LBUTTONUP}),
                ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP));
}

TEST_F(Input, DoubleClicksAreForClassesThatWantThem) {
    desktop.stopClock();
    WNDCLASSEX wanting{.className = u"Double clicks", .style = CS_DBLCLKS};
    RegisterClassEx(wanting);
    CREATESTRUCT description = child(frame, {0, 0, 50, 50});
    TestWindow plain(description);
    description.className = wanting.className;
    description.x = 50;
    TestWindow doubling(description);
    const auto presses = {WM_LBUTTONDOWN, WM_LBUTTONDBLCLK};
    desktop.doubleClick({10, 10});
    EXPECT_THAT(plain.taken(presses), ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONDOWN));
    desktop.doubleClick({60, 10});
    EXPECT_THAT(doubling.taken(presses), ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONDBLCLK));
    // With the clock stopped, only the count can make this third press a plain one: a double click
    // uses up both its presses. The press after it is plain because 501 ms have passed, one more
    // than the limit.
    desktop.click({60, 10});
    desktop.passTime(GetDoubleClickTime() + 1);
    desktop.click({60, 10});
    EXPECT_THAT(doubling.taken(presses), ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONDOWN));

    // Read late, and all at once.
    const DWORD now = GetTickCount();
    const DWORD slow = GetDoubleClickTime() + 1;
    // The presses lie 501, 501 and 1 ms after the one before, so only the last completes a double
    // click. What counts is the time in the event: by the time of reading, all three would lie
    // together.
    for (const DWORD time : {now + slow, now + 2 * slow, now + 2 * slow + 1}) {
        deliver(MouseEvent{.kind = MouseEvent::press,
                           .window = frame,
                           .screen = {60, 10},
                           .button = MouseButton::left,
                           .time = time});
    }
    MessageLoop::pump(0);
    EXPECT_THAT(doubling.taken(presses),
                ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONDOWN, WM_LBUTTONDBLCLK));
}

TEST_F(Input, GoesThroughTransparentAndDisabledWindows) {
    // HTTRANSPARENT sends the search on to the sibling below, which covers the same place.
    TestWindow top(child(frame, {0, 0, 50, 50}), [](const MSG& m) {
        return m.message == WM_NCHITTEST ? Answer(HTTRANSPARENT) : passOn();
    });
    TestWindow below(child(frame, {0, 0, 50, 50}));
    EXPECT_EQ(WindowFromPoint({10, 10}), below);
    EnableWindow(below, false);
    EXPECT_EQ(WindowFromPoint({10, 10}), frame);

    TestWindow inside(child(below, {0, 0, 50, 50}));
    // IsWindowEnabled() tells only of the window itself, here still enabled inside a disabled
    // parent. The press must pass both by and end at the frame.
    EXPECT_TRUE(IsWindowEnabled(inside));
    desktop.click({10, 10});
    EXPECT_THAT(inside.taken({WM_LBUTTONDOWN}), ElementsAre());
    EXPECT_THAT(frame.taken({WM_LBUTTONDOWN}), ElementsAre(WM_LBUTTONDOWN));
}

TEST_F(Input, IsCapturedUntilReleased) {
    TestWindow handle(child(frame, {10, 10, 20, 20}), [](const MSG& m) {
        if (m.message == WM_LBUTTONDOWN) SetCapture(m.window);
        if (m.message == WM_LBUTTONUP) ReleaseCapture();
        return passOn();
    });
    desktop.moveMouse({15, 15});
    desktop.press();
    handle.messages.clear();
    desktop.moveMouse({300, 5});
    // The mouse is outside the frame, and the capturing window still gets the move in its own
    // coordinates: 300 - 10 = 290 and 5 - 10 = -5, so a parameter has to carry negative values.
    EXPECT_EQ(pointFromParam(handle.messages.back().lparam), (POINT{290, -5}));
    desktop.release();
    // ReleaseCapture() sends this from within the handling of WM_LBUTTONUP, so it is recorded
    // after that. The next move, to {5, 5}, lies outside the window and no longer reaches it.
    EXPECT_EQ(handle.messages.back().message, WM_CAPTURECHANGED);
    handle.messages.clear();
    desktop.moveMouse({5, 5});
    EXPECT_TRUE(handle.messages.empty());
}

TEST_F(Input, ABusyProgramGetsOnlyTheLastOfManyMoves) {
    MessageLoop::pump(0);
    frame.messages.clear();
    // Nothing is read between these fifty events. The pump then hands over a single WM_MOUSEMOVE
    // with the last place, x = 49.
    for (LONG x = 0; x < 50; ++x) deliver(MouseEvent{.window = frame, .screen = {x, 5}});
    MessageLoop::pump(0);
    EXPECT_EQ(pointFromParam(frame.messages.back().lparam), (POINT{49, 5}));
    EXPECT_THAT(frame.taken({WM_MOUSEMOVE}), ElementsAre(WM_MOUSEMOVE));
}

TEST_F(Input, TellsOnceThatTheMouseHasLeft) {
    TestWindow button(child(frame, {0, 0, 50, 50}), [](const MSG& m) {
        if (m.message == WM_MOUSEMOVE) TrackMouseEvent(m.window);
        return passOn();
    });
    const auto kinds = {WM_MOUSEMOVE, WM_MOUSELEAVE};
    desktop.moveMouse({10, 10});
    desktop.moveMouse({100, 100});
    // The second move outside brings no second WM_MOUSELEAVE, since one call of TrackMouseEvent()
    // is good for one message. Only a new move over the button asks again.
    desktop.moveMouse({120, 100});
    EXPECT_THAT(button.taken(kinds), ElementsAre(WM_MOUSEMOVE, WM_MOUSELEAVE));
    // Out of the program altogether.
    desktop.moveMouse({10, 10});
    desktop.moveMouse({350, 350});
    EXPECT_THAT(button.taken(kinds), ElementsAre(WM_MOUSEMOVE, WM_MOUSELEAVE));
}

TEST_F(Input, AFrameMayShowItsCursorOverAllThatIsInIt) {
    TestWindow button(child(frame, {0, 0, 50, 50}));
    desktop.moveMouse({10, 10});
    EXPECT_EQ(desktop.cursor().shape(), SystemCursor::arrow);
    frame.answer = [](const MSG& m) {
        if (m.message != WM_SETCURSOR) return passOn();
        SetCursor(Cursor(SystemCursor::wait));
        return Answer(true);
    };
    // The mouse stays over the button, but has to move for the cursor to be chosen anew. Then the
    // frame's answer decides, though the button is the innermost window.
    desktop.moveMouse({11, 10});
    EXPECT_EQ(desktop.cursor().shape(), SystemCursor::wait);
}

TEST_F(Input, AClickMayOnlyActivate) {
    TestWindow other(popup({200, 0, 300, 100}));
    EXPECT_EQ(GetForegroundWindow(), other);
    TestWindow button(child(frame, {0, 0, 50, 50}), [](const MSG& m) {
        // The parameter names the frame that is to become active. So the first click is swallowed,
        // while the second finds that frame in the foreground and goes through as a press.
        const bool inactive = HWND::from(m.wparam) != GetForegroundWindow();
        return m.message == WM_MOUSEACTIVATE && inactive ? Answer(MA_ACTIVATEANDEAT) : passOn();
    });
    frame.messages.clear();
    desktop.click({10, 10});
    EXPECT_EQ(GetForegroundWindow(), frame);
    // The order is that of changeActive(): first the title, then the activation, and the focus
    // last, because a handler of the first two may still change who is active.
    EXPECT_THAT(frame.taken({WM_NCACTIVATE, WM_ACTIVATE, WM_SETFOCUS}),
                ElementsAre(WM_NCACTIVATE, WM_ACTIVATE, WM_SETFOCUS));
    EXPECT_THAT(button.taken({WM_LBUTTONDOWN}), ElementsAre());
    desktop.click({10, 10});
    EXPECT_THAT(button.taken({WM_LBUTTONDOWN}), ElementsAre(WM_LBUTTONDOWN));
}

TEST_F(Input, AFrameThatWaitsForADialogShowsTheDialogInstead) {
    CREATESTRUCT description = popup({50, 50, 100, 100});
    description.parent = frame;
    TestWindow dialog(description);
    EnableWindow(frame, false);
    desktop.switchTo({});
    EXPECT_FALSE(GetForegroundWindow());
    // This place belongs to the frame and lies beside the dialog. The disabled frame gets no
    // press, and the user is led to the window that it waits for.
    desktop.click({10, 10});
    EXPECT_EQ(GetForegroundWindow(), dialog);
    EXPECT_EQ(desktop.beeps(), 1);
    EXPECT_THAT(frame.taken({WM_LBUTTONDOWN}), ElementsAre());

    // Has to come before the dialog goes: successorOf() considers only enabled windows, and would
    // find none while the frame is disabled.
    EnableWindow(frame, true);
    DestroyWindow(dialog);
    EXPECT_EQ(GetForegroundWindow(), frame);
}

TEST_F(Input, WhoWorksWithAnotherProgramKeepsTheKeyboard) {
    CREATESTRUCT description = popup({50, 50, 100, 100});
    description.parent = frame;
    description.style &= ~WS_VISIBLE;
    TestWindow dialog(description);
    TestWindow button(child(dialog, {0, 0, 50, 50}));
    desktop.switchTo({});
    EnableWindow(frame, false);
    // No window is in the foreground now, so SetFocus() activates nothing. It notes the button in
    // lastFocus of the dialog, where keyboardHolderOf() can find it once the dialog becomes
    // active.
    SetFocus(button);
    ShowWindow(dialog, Show::show);
    EXPECT_FALSE(SetForegroundWindow(frame));
    EXPECT_FALSE(desktop.activeWindow());
    EXPECT_EQ(desktop.callingWindow(), frame);

    // Back at the frame, they find the dialog, but have not seen it yet.
    desktop.switchTo(frame);
    EXPECT_EQ(GetForegroundWindow(), dialog);
    EXPECT_EQ(GetFocus(), button);
    EXPECT_FALSE(desktop.callingWindow());
    button.messages.clear();
    // A blank would press the button, so isBlind() drops it until 2000 ms have passed since the
    // dialog became active. For a letter in a text field, 500 ms would do.
    desktop.typeBlindly(u" ");
    EXPECT_THAT(button.taken({WM_KEYDOWN, WM_CHAR}), ElementsAre());
    desktop.type(u" ");
    EXPECT_THAT(button.taken({WM_KEYDOWN}), ElementsAre(WM_KEYDOWN));
    EnableWindow(frame, true);
}

TEST_F(Input, ADoubleClickIsNotHeardByWhatItsFirstHalfHasBrought) {
    std::optional<TestWindow> next;
    frame.answer = [&](const MSG& message) {
        if (message.message == WM_LBUTTONDOWN) next.emplace(popup({0, 0, 100, 100}));
        return passOn();
    };
    // The first press brings up a window under the mouse, and the second falls on it in the same
    // place. Without a new aim it would need 2000 ms to count.
    desktop.doubleClick({50, 50});
    EXPECT_THAT(next->taken({WM_LBUTTONDOWN, WM_LBUTTONDBLCLK}), ElementsAre());
    // This is 30 pixels from the old place, more than the 16 that noteAim() asks for. As the
    // window came by the user's own click, such an aim needs no further wait.
    desktop.click({80, 80});
    EXPECT_THAT(next->taken({WM_LBUTTONDOWN}), ElementsAre(WM_LBUTTONDOWN));
}

TEST_F(Input, ADoubleClickOnAButtonIsNotHeardByTheOneThatTakesItsPlace) {
    TestWindow begin(child(frame, {0, 0, 100, 100}));
    TestWindow cancel(child(frame, {0, 0, 100, 100}));
    begin.answer = [&](const MSG& message) {
        // Hiding the button between the two presses uncovers the other one in the same place, so
        // the second half of the double click falls there. The separate click below is meant for
        // what is now visible.
        if (message.message == WM_LBUTTONDOWN) ShowWindow(begin, Show::hide);
        return passOn();
    };
    desktop.doubleClick({50, 50});
    EXPECT_THAT(cancel.taken({WM_LBUTTONDOWN, WM_LBUTTONDBLCLK}), ElementsAre());
    desktop.click({50, 50});
    EXPECT_THAT(cancel.taken({WM_LBUTTONDOWN}), ElementsAre(WM_LBUTTONDOWN));
}

TEST_F(Input, AClickForADialogIsNotHeardByWhatThatHasCovered) {
    desktop.stopClock();
    CREATESTRUCT description = popup({0, 0, 100, 100});
    description.parent = frame;
    std::optional<TestWindow> dialog(description);
    desktop.click({50, 50});
    // The dialog has just been clicked and the mouse is still within it, so mayBeClickedAgain()
    // holds and withdrawInput() makes the frame a newcomer, though it has been open all along.
    dialog.reset();
    EXPECT_EQ(GetActiveWindow(), frame);
    desktop.passTime(1000);
    frame.messages.clear();
    // After 1000 of the 2000 ms, a click in the same place is still taken as meant for the dialog,
    // and its release is dropped along with the press. The one at {80, 80} is 30 pixels away and
    // counts at once.
    desktop.clickBlindly({50, 50});
    EXPECT_THAT(frame.taken({WM_LBUTTONDOWN, WM_LBUTTONUP}), ElementsAre());
    desktop.clickBlindly({80, 80});
    EXPECT_THAT(frame.taken({WM_LBUTTONDOWN, WM_LBUTTONUP}),
                ElementsAre(WM_LBUTTONDOWN, WM_LBUTTONUP));

    // Beside it, the frame was there all the time.
    dialog.emplace(description);
    desktop.click({50, 50});
    // Outside the dialog's rectangle mayBeClickedAgain() is false, so the frame is not made a
    // newcomer and hears a click without delay.
    desktop.moveMouse({150, 150});
    dialog.reset();
    frame.messages.clear();
    desktop.clickBlindly({150, 150});
    EXPECT_THAT(frame.taken({WM_LBUTTONDOWN}), ElementsAre(WM_LBUTTONDOWN));
}

TEST_F(Input, AClickIsForWhatAControlDidWhenItsUserMeantIt) {
    desktop.stopClock();
    TestWindow record(child(frame, {0, 0, 50, 50}));
    const auto hears = [&](POINT click) {
        record.messages.clear();
        desktop.clickBlindly(click);
        return !record.taken({WM_LBUTTONDOWN}).empty();
    };
    desktop.click({10, 10});
    desktop.passTime(1000);
    // Starts the wait anew from the present place of the mouse. The click before is no more than
    // 1000 ms old, so the change passes for its consequence, and going elsewhere and back is
    // enough to end the wait.
    expectNewAim(record);
    EXPECT_FALSE(hears({10, 10}));
    desktop.clickBlindly({100, 100});
    EXPECT_TRUE(hears({10, 10})) << "they have gone there since";

    expectNewAim(record);
    desktop.passTime(1900);
    // From {10, 10} this is a move of 2 pixels, which is no new aim. So the full 2000 ms are
    // needed: 1900 are too few, and 2100 suffice.
    EXPECT_FALSE(hears({12, 12}));
    desktop.passTime(200);
    EXPECT_TRUE(hears({12, 12})) << "they have had the time to read it";

    // Now the last act is too old for the change to be its consequence, so byItself is set. The
    // way of 28 pixels to {40, 40} is an aim, but it takes another 500 ms to count.
    desktop.passTime(3000);
    expectNewAim(record);
    EXPECT_FALSE(hears({40, 40})) << "they were on their way when it changed by itself";
    desktop.passTime(600);
    EXPECT_TRUE(hears({40, 40}));
}

TEST_F(Input, OnlyWhatItsUserHasBroughtAboutHearsThemAtOnce) {
    // The click makes all that follows within 1000 ms its consequence, unless the given function
    // takes that back. Key and click then come at once, the click 50 pixels from the first and so
    // with a new aim.
    const auto hears = [&](const std::function<void()>& before) {
        desktop.click({10, 10});
        before();
        const TestWindow dialog(popup({50, 50, 100, 100}));
        TestWindow button(child(dialog, {0, 0, 50, 50}));
        SetFocus(button);
        desktop.typeBlindly(u" ");
        desktop.clickBlindly({60, 60});
        return button.taken({WM_KEYDOWN, WM_LBUTTONDOWN});
    };
    EXPECT_THAT(hears([] {}), ElementsAre(WM_KEYDOWN, WM_LBUTTONDOWN));
    // comesByItself() forgets the act. Now the blank would need 2000 ms and the aimed click 500,
    // and neither has them.
    EXPECT_THAT(hears(comesByItself), ElementsAre());
}

TEST_F(Input, AMinimizedFrameStaysSoUntilItsUserComes) {
    TestWindow other(popup({200, 0, 300, 100}));
    ShowWindow(frame, Show::minimize);
    // mayTakeKeyboard() is asked before anything is restored, so a refused call leaves the window
    // minimized and only has the desktop call attention to it.
    EXPECT_FALSE(SetForegroundWindow(frame));
    EXPECT_TRUE(IsIconic(frame));
    EXPECT_EQ(desktop.callingWindow(), frame);
}

TEST_F(Input, AFrameThatWasMinimizedForAMomentHasTheKeyboard) {
    // The desktop has had no time to take it away.
    ShowWindow(frame, Show::minimize);
    EXPECT_FALSE(GetActiveWindow());
    const TopLevel how = TopLevels::all().list().front().how;
    // Reports the frame as restored, as the desktop would by itself, without a call of
    // ShowWindow(). The frame must become active again without any news of activation.
    deliver(PlacementEvent{frame, how.place, SizeKind::restored, how.placings});
    MessageLoop::pump(0);
    EXPECT_EQ(GetActiveWindow(), frame);

    // Somebody may be quicker than the news.
    ShowWindow(frame, Show::minimize);
    frame.messages.clear();
    desktop.type(u"m");
    EXPECT_THAT(frame.taken({WM_KEYDOWN}), ElementsAre(WM_KEYDOWN));
}

/// Its news of where the keyboard is come late.
struct LateDesktop : MemoryDesktop {
    // As long as this is true, activate() refuses everything but WA_CLICKACTIVE.
    bool isUserElsewhere() const override { return isLate; }
    bool isLate = false;
};

TEST(HiddenWindows, HearNoKeysWhateverALateDesktopSays) {
    LateDesktop desktop;
    desktop.stopClock();
    TestWindow frame(popup({0, 0, 200, 200}));
    CREATESTRUCT description = popup({50, 50, 100, 100});
    description.parent = frame;
    TestWindow question(description);
    TestWindow answer(child(question, {0, 0, 50, 50}));
    SetFocus(answer);

    desktop.isLate = true;
    ShowWindow(question, Show::hide);
    // The frame could not be activated in its place, so the desktop still names the hidden window.
    // The event below repeats that, and followActivation() has to ignore it as old news.
    ASSERT_EQ(desktop.activeWindow(), question);
    deliver(ActivationEvent{question});
    desktop.passTime(3000);
    EXPECT_FALSE(GetActiveWindow());
    // With nothing in the foreground, SetFocus() does not try to activate the window. It must not
    // make a hidden one active by another way.
    SetFocus(answer);
    answer.messages.clear();
    frame.messages.clear();

    // Pressed before the question was hidden, and read afterwards.
    deliver(KeyEvent{.window = question, .key = VK_RETURN});
    MessageLoop::pump(0);
    EXPECT_FALSE(GetActiveWindow());
    EXPECT_THAT(frame.taken({WM_KEYDOWN}), ElementsAre());

    // A key for a visible frame makes that frame active even while isLate is set. The key must go
    // to the frame, not to the hidden control that was given the focus above.
    deliver(KeyEvent{.window = frame, .key = VK_ESCAPE});
    MessageLoop::pump(0);
    EXPECT_EQ(GetActiveWindow(), frame);
    EXPECT_THAT(frame.taken({WM_KEYDOWN}), ElementsAre(WM_KEYDOWN));
    EXPECT_THAT(answer.taken({WM_KEYDOWN, WM_CHAR}), ElementsAre());
}

TEST_F(Input, WhoIsWritingKeepsTheFocus) {
    TestWindow field(child(frame, {0, 0, 50, 50}), [](const MSG& m) {
        return m.message == WM_GETDLGCODE ? Answer(DLGC_HASSETSEL | DLGC_WANTCHARS) : passOn();
    });
    TestWindow result(child(frame, {50, 0, 100, 50}));
    SetFocus(field);
    offerFocus(result);
    EXPECT_EQ(GetFocus(), field);
    // A hidden field no longer counts as one that is being written in, whatever it answers to
    // WM_GETDLGCODE, because focusWants() first asks whether the focus is visible.
    ShowWindow(field, Show::hide);
    offerFocus(result);
    EXPECT_EQ(GetFocus(), result);
}

TEST_F(Input, KnowsWhatAWindowWouldCutShort) {
    desktop.stopClock();
    TestWindow field(child(frame, {0, 0, 50, 50}), [](const MSG& m) {
        if (m.message == WM_LBUTTONDOWN) SetCapture(m.window);
        if (m.message == WM_LBUTTONUP) ReleaseCapture();
        return m.message == WM_GETDLGCODE ? Answer(DLGC_HASSETSEL | DLGC_WANTCHARS) : passOn();
    });
    SetFocus(field);
    EXPECT_FALSE(isUserOccupied());
    desktop.type(u"Beet");
    EXPECT_TRUE(isUserOccupied());
    // The limit itself is outside: isUserOccupied() asks for less than 1000 ms since the last key.
    // The stopped clock keeps this exact.
    desktop.passTime(1000);
    EXPECT_FALSE(isUserOccupied());

    desktop.moveMouse({10, 10});
    desktop.press();
    EXPECT_TRUE(isUserOccupied());
    desktop.release();
    EXPECT_FALSE(isUserOccupied());
    CREATESTRUCT description = popup({200, 0, 300, 100});
    description.exStyle = WS_EX_NOACTIVATE;
    TestWindow list(description);
    // A window that never becomes active stands for an open menu or list, and being on the screen
    // is enough to count.
    ShowWindow(list, Show::noActivate);
    EXPECT_TRUE(isUserOccupied());
}

TEST_F(Input, TheFocusMayBeHandedStraightBack) {
    TestWindow stubborn(child(frame, {0, 0, 50, 50}));
    TestWindow other(child(frame, {50, 0, 100, 50}));
    SetFocus(stubborn);
    stubborn.answer = [](const MSG& m) {
        // Runs inside moveFocus(), after input.focus has already gone to the other window. The
        // nested call takes it back, and the outer one sees that and leaves out WM_SETFOCUS, so
        // the other window never hears that it had the focus.
        if (m.message == WM_KILLFOCUS) SetFocus(m.window);
        return passOn();
    };
    other.messages.clear();
    SetFocus(other);
    EXPECT_EQ(GetFocus(), stubborn);
    EXPECT_THAT(other.taken({WM_SETFOCUS}), ElementsAre());
    // From here on the window has to let go of the focus, or the loss on leaving the program could
    // not be tested.
    stubborn.answer = nullptr;

    // It comes back with the frame, too.
    desktop.switchTo({});
    EXPECT_FALSE(GetFocus());
    desktop.switchTo(frame);
    EXPECT_EQ(GetFocus(), stubborn);
    ShowWindow(frame, Show::minimize);
    ShowWindow(frame, Show::restore);
    EXPECT_EQ(GetFocus(), stubborn);
}

TEST_F(Input, TheFocusMayBeSetBeforeAFrameIsShown) {
    CREATESTRUCT description = popup({200, 0, 300, 100});
    description.style &= ~WS_VISIBLE;
    TestWindow dialog(description);
    TestWindow field(child(dialog, {0, 0, 50, 50}));
    // The dialog is not visible, so activate() refuses it and the focus stays in the active frame.
    // Only lastFocus is set, and showing the dialog then moves the focus there.
    SetFocus(field);
    ShowWindow(dialog, Show::show);
    EXPECT_EQ(GetActiveWindow(), dialog);
    EXPECT_EQ(GetFocus(), field);
}

TEST_F(Input, KeysWriteWhatTheDesktopSays) {
    std::u16string typed;
    TestWindow field(child(frame, {0, 0, 50, 50}), [&](const MSG& m) {
        if (m.message == WM_CHAR) typed += static_cast<char16_t>(m.wparam);
        return passOn();
    });
    SetFocus(field);
    field.messages.clear();
    desktop.type(u"Zoë 𝄞");
    // The last character lies beyond 16 bits and comes as two WM_CHAR, so six messages make up
    // these five characters.
    EXPECT_EQ(typed, u"Zoë 𝄞");
    typed.clear();
    desktop.tap('V', {VK_CONTROL});
    // Control takes 64 from the code of the letter: 'V' is 0x56, which leaves 0x16.
    EXPECT_EQ(typed, u"\x16");
    EXPECT_GE(GetKeyState(VK_CONTROL), 0);
    // Posted keys write too.
    PostMessage(field, WM_KEYDOWN, 'A');
    MessageLoop::pump(0);
    // Two literals, because in one the "a" would be read as a further hexadecimal digit of the
    // escape.
    EXPECT_EQ(typed,
              u"\x16"
              u"a");

    field.messages.clear();
    desktop.tap(VK_F4, {VK_MENU});
    EXPECT_FALSE(IsWindow(frame));
}

TEST_F(Input, FramesAreDraggedByTitleAndBorders) {
    TestWindow view(child(frame, {0, 0, 200, 200}), [&](const MSG& m) {
        if (m.message == WM_LBUTTONDOWN) {
            PostMessage(frame, WM_NCLBUTTONDOWN, HTCAPTION, toParam(GetCursorPos()));
        }
        if (m.message == WM_RBUTTONDOWN) PostMessage(frame, WM_SYSCOMMAND, SC_SIZE);
        return passOn();
    });
    frame.answer = [](const MSG& m) {
        if (m.message == WM_GETMINMAXINFO) {
            reinterpret_cast<MINMAXINFO*>(m.lparam)->minTrackSize = {150, 150};
        }
        return passOn();
    };
    desktop.moveMouse({10, 10});
    // The steps are set up before the press, because the drag takes its input while press() is
    // still running and is over when that returns. From {10, 10} to {30, 15} the frame moves by 20
    // and 5.
    desktop.then([&] { desktop.moveMouse({30, 15}); });
    desktop.then([&] { desktop.release(); });
    desktop.press();
    EXPECT_EQ(GetWindowRect(frame), (RECT{20, 5, 220, 205}));

    // By the system menu, with mouse or keyboard.
    desktop.then([&] { desktop.moveMouse({-100, 15}); });
    desktop.then([&] { desktop.tap(VK_RETURN); });
    desktop.press(MouseButton::right);
    // So far to the left, the mouse asks for less width than minTrackSize allows. The left border
    // stays at 20, and the right one stops at 20 + 150 = 170.
    EXPECT_EQ(GetWindowRect(frame), (RECT{20, 5, 170, 205}));
    desktop.release(MouseButton::right);
    desktop.then([&] { desktop.tap(VK_LEFT); });
    // Escape gives up the move that the arrow key began, so the frame is back where it was.
    desktop.then([&] { desktop.tap(VK_ESCAPE); });
    SendMessage(frame, WM_SYSCOMMAND, SC_MOVE);
    EXPECT_EQ(GetWindowRect(frame), (RECT{20, 5, 170, 205}));

    // A press that is over before it is handled drags nothing.
    SendMessage(frame, WM_NCLBUTTONDOWN, HTCAPTION, toParam(POINT{30, 15}));
    EXPECT_FALSE(GetCapture());
}

TEST_F(Input, ScrollBarsSendWhatTheUserDoesWithThem) {
    desktop.stopClock();
    std::vector<int> codes;
    CREATESTRUCT description = child(frame, {0, 0, 100, 200});
    description.style |= WS_VSCROLL;
    TestWindow list(description, [&](const MSG& m) {
        if (m.message != WM_VSCROLL) return passOn();
        codes.push_back(LOWORD(m.wparam));
        if (codes.back() == SB_PAGEDOWN) SetScrollPos(m.window, GetScrollPos(m.window) + 10);
        if (codes.back() == SB_THUMBTRACK) SetScrollPos(m.window, GetScrollInfo(m.window).trackPos);
        return Answer(0);
    });
    SetScrollInfo(list, {.min = 0, .max = 99, .page = 50, .pos = 70});
    // The last position is that at which the page still fits: 99 - 50 + 1 = 50, so 70 is cut down
    // to that.
    EXPECT_EQ(GetScrollPos(list), 50);
    SetScrollPos(list, 0);

    desktop.moveMouse({95, 10});
    desktop.then([&] { desktop.moveMouse({95, 60}); });
    desktop.then([&] { desktop.release(); });
    desktop.press();
    EXPECT_THAT(codes, ElementsAre(SB_THUMBTRACK, SB_THUMBPOSITION, SB_ENDSCROLL));
    // The range of 100 is spread over a height of 200, two pixels to a step, so the drag by 50
    // pixels scrolls by 25.
    EXPECT_EQ(GetScrollPos(list), 25);

    // Pages go on turning until the thumb is there.
    codes.clear();
    SetScrollPos(list, 0);
    // The thumb reaches from 0 to 100 at first. A page moves the position by 10, or 20 pixels:
    // after one it ends at 120, after two at 140, which covers the mouse at 130. So there are just
    // two, however long the button is held.
    desktop.moveMouse({95, 130});
    desktop.then([] { MessageLoop::pump(1000); });
    desktop.then([&] { desktop.release(); });
    desktop.press();
    EXPECT_THAT(codes, ElementsAre(SB_PAGEDOWN, SB_PAGEDOWN, SB_ENDSCROLL));
}

TEST_F(Input, ScrollBarsAreNotCoveredByWhatReachesBelowThem) {
    CREATESTRUCT description = child(frame, {0, 0, 100, 100});
    description.style |= WS_VSCROLL;
    TestWindow list(description);
    TestWindow wide(child(list, {0, 0, 100, 20}));
    // The child is as wide as the list with its bar, yet a place on the bar belongs to the list.
    EXPECT_EQ(WindowFromPoint({95, 10}), list);
    EXPECT_EQ(WindowFromPoint({50, 10}), wide);
}

TEST_F(Input, WheelGoesToTheWindowBelowTheMouse) {
    TestWindow list(child(frame, {0, 0, 100, 100}));
    desktop.moveMouse({10, 10});
    desktop.turnWheel(-2);
    // Two notches towards the user are -2 * WHEEL_DELTA = -240. The cast brings back the sign that
    // HIWORD() drops. The list leaves the message unanswered, so it also reaches the frame.
    EXPECT_EQ(static_cast<std::int16_t>(HIWORD(list.messages.back().wparam)), -240);
    EXPECT_EQ(frame.messages.back().message, WM_MOUSEWHEEL);
}

}  // namespace
}  // namespace tovan
