#include "platform/window/internal/activation.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <vector>

#include "platform/window/input.h"
#include "platform/window/input_pause.h"
#include "platform/window/internal/event_messages.h"
#include "platform/window/internal/other_processes.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/internal/window_frame.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"
#include "platform/window/reading_time.h"
#include "platform/window/window.h"

/// The window that the user works with, and the one in it that has the keyboard.
namespace tovan {

namespace {

/// Of all threads; none while another program is active.
std::atomic<HWND> foreground;
/// How long it takes to see that something has appeared, and to stop writing.
constexpr LONG kNoticing = 500;
/// What opens within this time after a click or a key is its consequence.
constexpr LONG kConsequence = 1000;
/// Who has pressed no key for so long has stopped writing.
constexpr LONG kPause = 1000;
/// How long it takes to read a question, and so the longest pause while writing.
constexpr LONG kReading = 2000;
/// A hand that rests on the mouse, or taps in the same place again, moves it by less.
constexpr LONG kAim = 16;

LONG sinceThen(DWORD now, DWORD then) {
    return static_cast<LONG>(now - then);
}

bool hasJustActed(const InputState& input) {
    return input.acted && sinceThen(GetTickCount(), *input.acted) <= kConsequence;
}

bool focusWants(LRESULT keys) {
    const HWND focus = GetFocus();
    return IsWindowVisible(focus) && SendMessage(focus, WM_GETDLGCODE) & keys;
}

/// The caret of such a field blinks by a timer, so whoever waits for a pause hears of it.
bool isInText() {
    return focusWants(DLGC_HASSETSEL);
}

/// Whether the key presses a button or chooses one. While somebody writes, it does other things.
bool isForButton(const KeyEvent& event) {
    // From everywhere, these are for the one that cancels.
    if (event.key == VK_ESCAPE || event.key == VK_F4) return true;
    if (event.text >= u" " || event.key == VK_RETURN) return !isInText();
    constexpr int kKeys[] = {VK_TAB, VK_LEFT, VK_RIGHT, VK_UP, VK_DOWN};
    return std::ranges::find(kKeys, event.key) != std::end(kKeys) && !focusWants(DLGC_WANTARROWS);
}

bool isAround(HWND outer, HWND window) {
    return outer && (outer == window || IsChild(outer, window));
}

/// Who in the window has had the keyboard last. Else the window itself, which then chooses.
HWND keyboardHolderOf(const WindowData& frame) {
    const WindowData* const last = WindowThread::ownWindow(frame.lastFocus);
    const bool canReturn = last && last->isInside(frame) && last->shown() && last->takesInput();
    return canReturn ? last->handle : frame.handle;
}

HWND moveFocus(InputState& input, HWND next) {
    const HWND before = input.focus;
    if (before == next) return before;
    input.focus = next;
    if (WindowData* entered = WindowThread::ownWindow(next)) entered->topLevel().lastFocus = next;
    if (before) SendMessage(before, WM_KILLFOCUS, next.wparam());
    // Who lost the focus may have given it to another window.
    if (next && input.focus == next) SendMessage(next, WM_SETFOCUS, before.wparam());
    redrawBorder(before);
    redrawBorder(next);
    return before;
}

void expectBlindClicks(InputState& input, HWND window, std::optional<POINT> mouse) {
    const DWORD now = GetTickCount();
    std::erase_if(input.newcomers, [&](const InputState::Newcomer& each) {
        return each.window == window || canBeRead(each.since);
    });
    input.newcomers.push_back(
        {.window = window, .since = now, .mouse = mouse, .byItself = !hasJustActed(input)});
}

/// A dialog that has closed may be: its user does not see that at once. The click is not for what
/// it has covered.
bool mayBeClickedAgain(const WindowData& left) {
    const InputState::Press& press = left.thread->input.lastPress;
    const bool wasClicked =
        press.frame == left.handle && sinceThen(GetTickCount(), press.time) <= kConsequence;
    return left.owner && wasClicked && GetWindowRect(left.handle).contains(GetCursorPos());
}

/// What a button says that was marked as harmless; empty for all else.
std::u16string harmlessAnswer(HWND window) {
    const WindowData* const button = WindowThread::ownWindow(window);
    return button && button->harmless ? GetWindowText(window) : u"";
}

void changeActive(InputState& input, HWND next, Activation how) {
    const HWND before = input.active;
    if (before == next) return;
    if (before) {
        SendMessage(before, WM_NCACTIVATE, false);
        SendMessage(before, WM_ACTIVATE, WA_INACTIVE, next.lparam());
        if (input.active != before) return;
    }
    input.active = next;
    if (WindowData* entered = WindowThread::ownWindow(next);
        entered && !std::exchange(entered->met, true)) {
        entered->cameAfter = before;
        if (before) expectBlindClicks(input, next, GetCursorPos());
        expectBlindKeys(input);
    }
    if (next) {
        SendMessage(next, WM_NCACTIVATE, true);
        SendMessage(next, WM_ACTIVATE, static_cast<WPARAM>(how), before.lparam());
    }
    if (input.active != next || isAround(next, input.focus)) return;
    const WindowData* const entered = WindowThread::ownWindow(next);
    moveFocus(input, entered ? keyboardHolderOf(*entered) : HWND());
}

/// Takes the keyboard from the thread that had it, without waiting for that.
void leaveOtherThread(HWND window) {
    const auto queue = queueOf(window);
    if (!queue || queue.get() == &WindowThread::current().queue()) return;
    queue->callLater([window] {
        InputState& input = WindowThread::current().input;
        if (input.active == window && foreground != window) changeActive(input, {}, WA_INACTIVE);
    });
}

/// Without the user's own doing: what they have gone to, or put away, stays as it is.
bool mayTakeKeyboard(HWND window) {
    return !desktop().isUserElsewhere() && !TopLevels::all().isPutAway(window);
}

bool mayBeActive(const TopLevel& how) {
    return how.visible && how.enabled && how.extent != SizeKind::minimized;
}

/// Where the user goes on when a window has left: where they were when it came, at its owner, or at
/// what lies below.
HWND successorOf(const WindowData& window) {
    std::vector<HWND> open;
    for (const auto& [candidate, how] : TopLevels::all().list()) {
        if (candidate != window.handle && mayBeActive(how)) open.push_back(candidate);
    }
    for (const HWND wanted : {window.cameAfter, window.owner}) {
        if (std::ranges::count(open, wanted)) return wanted;
    }
    return open.empty() ? HWND() : open.front();
}

}  // namespace

bool activate(HWND wanted, Activation how) {
    return with(TopLevels::all().openWindowOf(wanted), [&](WindowData& data) {
        if (data.parent || !data.visible() || data.ending) return false;
        const HWND window = data.handle;
        if (how != WA_CLICKACTIVE && !mayTakeKeyboard(window)) return false;
        const HWND before = foreground.exchange(window);
        if (before != window) {
            leaveOtherThread(before);
            desktop().activate(window);
        }
        TopLevels::all().raise(window);
        changeActive(data.thread->input, window, how);
        return true;
    });
}

bool bringForward(HWND window, Activation how) {
    if (!IsWindowVisible(window)) return false;
    if (how != WA_CLICKACTIVE && !mayTakeKeyboard(window)) {
        FlashWindow(window);
        return false;
    }
    if (IsIconic(window)) ShowWindow(window, Show::restore);
    if (how == WA_CLICKACTIVE) desktop().activateForUser(window);
    const bool isActive = activate(window, how);
    if (!isActive || how != WA_CLICKACTIVE) return isActive;
    // They have called the program, and not what it may be asking in front of it.
    with(TopLevels::all().openWindowOf(window), [](WindowData& data) {
        InputState& input = data.thread->input;
        input.acted.reset();
        expectBlindKeys(input);
        expectBlindClicks(input, data.handle, std::nullopt);
        return true;
    });
    return true;
}

void followActivation(WindowThread& thread, HWND window) {
    // Old news. Who has the keyboard instead is told by the next, or by the next key.
    if (TopLevels::all().isHidden(window)) return;
    if (TopLevels::all().openWindowOf(window) != window) {
        activate(window, WA_CLICKACTIVE);
        return;
    }
    const HWND before = foreground.exchange(window);
    if (before != window) leaveOtherThread(before);
    changeActive(thread.input, WindowThread::ownWindow(window) ? window : HWND(), WA_ACTIVE);
}

void withdrawInput(WindowData& window) {
    const WindowPin pin(window);
    InputState& input = window.thread->input;
    if (isAround(window.handle, input.capture)) ReleaseCapture();
    if (window.parent && isAround(window.handle, input.focus)) {
        moveFocus(input, window.parent->handle);
    }
    if (input.active != window.handle) return;
    const bool inForeground = foreground == window.handle;
    const HWND next = inForeground ? successorOf(window) : HWND();
    const bool isOwn = WindowThread::ownWindow(next) != nullptr;
    if (isOwn && activate(next, WA_ACTIVE)) {
        if (mayBeClickedAgain(window)) expectBlindClicks(input, next, GetCursorPos());
        return;
    }
    if (inForeground) foreground = HWND();
    changeActive(input, {}, WA_INACTIVE);
    const auto queue = isOwn ? nullptr : queueOf(next);
    // Not now: the other thread may be waiting for this one to end.
    if (!queue) return;
    queue->callLater([next] {
        if (!foreground.load()) activate(next, WA_ACTIVE);
    });
}

void regainInput(WindowData& window) {
    if (window.parent || !window.visible() || IsIconic(window.handle)) return;
    InputState& input = window.thread->input;
    if (!input.active && !foreground.load()) {
        activate(window.handle, WA_ACTIVE);
    } else if (input.active == window.handle && !input.focus) {
        moveFocus(input, keyboardHolderOf(window));
    }
}

void forgetInput(const WindowData& window) {
    InputState& input = window.thread->input;
    for (HWND* role : {&input.active, &input.focus, &input.capture, &input.leaving}) {
        if (*role == window.handle) *role = {};
    }
    HWND ended = window.handle;
    foreground.compare_exchange_strong(ended, HWND());
}

void expectBlindKeys(InputState& input) {
    if (!hasJustActed(input)) input.unnoticed = GetTickCount();
}

bool isModifier(int key) {
    return key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU || key == VK_CAPITAL;
}

bool isBlind(InputState& input, const KeyEvent& event) {
    if (!input.unnoticed) return false;
    const LONG passed = sinceThen(event.time, *input.unnoticed);
    // Also who looks for the next word has seen nothing yet, and would press a button with a blank.
    const bool isTooEarly = passed < (isForButton(event) ? kReading : kNoticing);
    // Who goes on writing uses letters. A blank again and again is meant for the button.
    const bool isOfWord = event.text > u" ";
    if (isTooEarly && isOfWord && passed > 0) input.unnoticed = event.time;
    // Until then, other keys may correct what is being written, or lead to its next field.
    if (event.down && passed >= kReading) input.unnoticed.reset();
    return isTooEarly;
}

bool isBlind(const InputState& input, HWND window, const MouseEvent& event) {
    // In a row of questions the mouse is where the answer before was given.
    const bool isRepeated = !input.answered.empty() && harmlessAnswer(window) == input.answered;
    return std::ranges::any_of(input.newcomers, [&](const InputState::Newcomer& each) {
        if (!isAround(each.window, window)) return false;
        const bool isAimed = each.aimedAt || isRepeated;
        const LONG needed = !isAimed ? kReading : each.byItself ? kNoticing : 0;
        return sinceThen(event.time, each.since) < needed;
    });
}

void expectNewAim(HWND control) {
    if (!IsWindow(control)) return;
    expectBlindClicks(WindowThread::current().input, control, GetCursorPos());
}

void noteAnswer(InputState& input, HWND pressed) {
    input.answered = harmlessAnswer(pressed);
}

void noteAim(InputState& input, const MouseEvent& event) {
    for (InputState::Newcomer& each : input.newcomers) {
        if (!each.mouse) each.mouse = event.screen;
        const POINT way = event.screen - *each.mouse;
        const bool isFar = std::max(std::abs(way.x), std::abs(way.y)) >= kAim;
        if (isFar && sinceThen(event.time, each.since) >= 0) each.aimedAt = true;
    }
}

void noteAct(InputState& input) {
    input.acted = GetTickCount();
    input.unnoticed.reset();
}

bool SetForegroundWindow(HWND window) {
    if (isInOtherProcess(window)) return callOtherProcess(RemoteCall::activate, {window}) != 0;
    return bringForward(GetTopLevelWindow(window), WA_ACTIVE);
}

void FlashWindow(HWND window) {
    const HWND frame = GetTopLevelWindow(window);
    // The news that its user has left a minimised window may still be on its way.
    if (frame != GetForegroundWindow() || IsIconic(frame)) desktop().callAttention(frame);
}

HWND GetForegroundWindow() {
    return foreground;
}

HWND GetActiveWindow() {
    return WindowThread::current().input.active;
}

HWND SetActiveWindow(HWND window) {
    const HWND before = GetActiveWindow();
    activate(GetTopLevelWindow(window), WA_ACTIVE);
    return before;
}

HWND SetFocus(HWND window) {
    if (!window) return moveFocus(WindowThread::current().input, {});
    return with(window, [&](WindowData& data) {
        InputState& input = data.thread->input;
        const HWND before = input.focus;
        if (!data.takesInput() || data.ending) return before;
        const HWND frame = data.topLevel().handle;
        if (input.active != frame && GetForegroundWindow()) activate(frame, WA_ACTIVE);
        // The window that the user works with keeps the keyboard; this one has it later.
        data.topLevel().lastFocus = window;
        if (!input.active || input.active == frame) moveFocus(input, window);
        return before;
    });
}

void offerFocus(HWND window) {
    if (isInText()) return;
    expectBlindKeys(WindowThread::current().input);
    SetFocus(window);
}

bool isUserOccupied() {
    const InputState& input = WindowThread::current().input;
    const bool isWriting =
        input.typed && sinceThen(GetTickCount(), *input.typed) < kPause && isInText();
    const auto isOpenList = [](const TopLevels::Entry& window) {
        return window.how.passive && !window.how.untouchable;
    };
    return isWriting || input.capture ||
           std::ranges::any_of(TopLevels::all().onScreen(), isOpenList);
}

bool canBeRead(DWORD since) {
    // That may be weeks ago.
    return GetTickCount() - since >= DWORD{kReading};
}

void comesByItself() {
    WindowThread::current().input.acted.reset();
}

void markHarmless(HWND answer) {
    with(answer, [](WindowData& button) { return button.harmless = true; });
}

HWND GetFocus() {
    return WindowThread::current().input.focus;
}

}  // namespace tovan
