/*
 * Turns the desktop's mouse events into window messages. mouseMessage() records pointer, keys and
 * buttons in the thread's InputState, finds the target by capture or hit test, and settles
 * leaving, blocked frames, activation and the cursor before it returns the message. Several of
 * these steps send messages whose handlers may change windows, so their order matters. An event is
 * dropped by returning nothing, or put back in the queue when something else has to come first.
 */
#include <cstdlib>

#include "platform/window/input.h"
#include "platform/window/input_pause.h"
#include "platform/window/internal/activation.h"
#include "platform/window/internal/event_messages.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/message_arguments.h"
#include "platform/window/message_loop.h"
#include "platform/window/metrics.h"
#include "platform/window/mouse_buttons.h"
#include "platform/window/window.h"

namespace tovan {

namespace {

/// Parts outside the client area have messages of their own, with numbers lower by this.
constexpr UINT kClientMessages = WM_MOUSEMOVE - WM_NCMOUSEMOVE;
/// From a button's press to its double click.
constexpr UINT kDoubleClick = WM_LBUTTONDBLCLK - WM_LBUTTONDOWN;

struct Button {
    UINT press;
    UINT release;
    int key;
    UINT held;
};

constexpr Button buttonOf(MouseButton button) {
    switch (button) {
        case MouseButton::right:
            return {WM_RBUTTONDOWN, WM_RBUTTONUP, VK_RBUTTON, MK_RBUTTON};
        case MouseButton::middle:
            return {WM_MBUTTONDOWN, WM_MBUTTONUP, VK_MBUTTON, MK_MBUTTON};
        default:
            return {WM_LBUTTONDOWN, WM_LBUTTONUP, VK_LBUTTON, MK_LBUTTON};
    }
}

constexpr UINT messageOf(const MouseEvent& event) {
    switch (event.kind) {
        case MouseEvent::press:
            return buttonOf(event.button).press;
        case MouseEvent::release:
            return buttonOf(event.button).release;
        case MouseEvent::wheel:
            return WM_MOUSEWHEEL;
        default:
            return WM_MOUSEMOVE;
    }
}

// A capture takes every event as HTCLIENT, wherever the pointer is, so no hit test runs and the
// message carries client coordinates. Without one, a disabled frame gives an empty hit.
Hit targetOf(const InputState& input, const MouseEvent& event) {
    if (input.capture) return {input.capture, HTCLIENT};
    if (event.kind == MouseEvent::leave) return {};
    return with(event.window, [&](WindowData& window) {
        return window.enabled() ? hitTest(window, event.screen) : Hit();
    });
}

/// Whether the click is still there for the window once the activation is done.
bool activateByClick(const Hit& hit, UINT message) {
    const HWND frame = GetTopLevelWindow(hit.window);
    if (hit.window == GetActiveWindow()) return true;
    // A child of the active window is asked as well. MA_ACTIVATEANDEAT brings the frame forward
    // but drops the press; MA_NOACTIVATE leaves the frame where it is and lets the press through.
    const LRESULT answer = SendMessage(
        hit.window, WM_MOUSEACTIVATE, frame.wparam(),
        static_cast<LPARAM>(MAKELONG(static_cast<WORD>(hit.part), static_cast<WORD>(message))));
    const bool activates = answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT;
    if (activates && frame != GetForegroundWindow()) activate(frame, WA_CLICKACTIVE);
    return answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
}

/// A second press soon after the first, in the same place.
bool repeatsLastPress(const InputState& input, UINT message, const MouseEvent& event) {
    const InputState::Press& last = input.lastPress;
    const POINT distance = event.screen - last.point;
    return last.message == message && event.time - last.time <= GetDoubleClickTime() &&
           std::abs(distance.x) <= GetSystemMetrics(SM_CXDRAG) &&
           std::abs(distance.y) <= GetSystemMetrics(SM_CYDRAG);
}

/// What is in that place now was not there when the press was meant. The second half of a double
/// click is not for a window that the first has brought, or has laid open.
bool isMeantForOther(const InputState& input, const Hit& hit, const MouseEvent& event) {
    if (!hit.window || input.capture) return false;
    return isBlind(input, hit.window, event) || (repeatsLastPress(input, messageOf(event), event) &&
                                                 input.lastPress.window != hit.window);
}

// Also records the press, so it must run just once for a press. The second of a pair clears the
// record, even if the class lacks CS_DBLCLKS and the answer is false: of three quick presses on
// one spot, the third starts a new pair.
bool isDoubleClick(InputState& input, const Hit& hit, UINT message, const MouseEvent& event) {
    const bool twice =
        input.lastPress.window == hit.window && repeatsLastPress(input, message, event);
    input.lastPress = twice ? InputState::Press()
                            : InputState::Press{hit.window, GetTopLevelWindow(hit.window), message,
                                                event.time, event.screen};
    if (!twice) return false;
    if (hit.part != HTCLIENT) return true;
    return with(hit.window,
                [](WindowData& window) { return (window.kind->style & CS_DBLCLKS) != 0; });
}

/// Whether a frame that takes no input makes room for a press on it.
bool letsIn(HWND frame, UINT message) {
    constexpr auto kNoPart = static_cast<WORD>(HTERROR);
    SendMessage(frame, WM_SETCURSOR, frame.wparam(),
                static_cast<LPARAM>(MAKELONG(kNoPart, static_cast<WORD>(message))));
    // Read after the message, whose handler may have enabled the frame.
    return IsWindowEnabled(frame);
}

void rememberButton(InputState& input, const MouseEvent& event) {
    if (event.button == MouseButton::none) return;
    input.keys[buttonOf(event.button).key] = event.kind == MouseEvent::press ? 0x80 : 0;
}

// The casts to WORD keep the sign bits: a turn of -120 with Ctrl held gives 0xFF880008. The
// position stays in screen coordinates.
MSG wheelMessage(const InputState& input, const Hit& hit, const MouseEvent& event) {
    const DWORD turned =
        MAKELONG(static_cast<WORD>(heldKeys(input)), static_cast<WORD>(event.turned));
    return {hit.window, WM_MOUSEWHEEL, turned, toParam(event.screen)};
}

}  // namespace

UINT heldKeys(const InputState& input) {
    UINT held = 0;
    const auto add = [&](int key, UINT flag) {
        if (input.keys[key] & 0x80) held |= flag;
    };
    for (const auto button : {MouseButton::left, MouseButton::right, MouseButton::middle}) {
        add(buttonOf(button).key, buttonOf(button).held);
    }
    add(VK_SHIFT, MK_SHIFT);
    add(VK_CONTROL, MK_CONTROL);
    return held;
}

// Children are tried from the top down, and the window itself is asked with WM_NCHITTEST only when
// none of them has taken the point. HTTRANSPARENT gives an empty hit, so the caller's loop goes on
// to the sibling below and at last to the parent.
Hit hitTest(WindowData& window, POINT screen) {
    const WindowPin pin(window);
    const POINT inClient = screen - window.clientOrigin();
    const bool inside = RECT::at({}, window.client.size()).contains(inClient);
    for (WindowData* child = inside ? window.children.top() : nullptr; child;
         child = child->below) {
        const bool open = child->visible() && child->enabled();
        if (!open || !child->covers(inClient - child->place.origin())) continue;
        const HWND handle = child->handle;
        if (const Hit hit = hitTest(*child, screen); hit.window) return hit;
        // A handler may have destroyed the child, whose `below` can then no longer be followed.
        if (!IsWindow(handle)) return {};
    }
    const int part = static_cast<int>(SendMessage(window.handle, WM_NCHITTEST, 0, toParam(screen)));
    return part == HTTRANSPARENT ? Hit() : Hit{window.handle, part};
}

std::optional<MSG> mouseMessage(WindowThread& thread, const MouseEvent& event) {
    InputState& input = thread.input;
    input.mouse = event.screen;
    noteHeldKeys(input, event.held);
    const Hit hit = targetOf(input, event);
    // The window that was left hears of it before the event goes elsewhere. The event is put back
    // and comes through again with `leaving` cleared, so the steps above run twice for it.
    if (input.leaving && (hit.window != input.leaving || hit.part != HTCLIENT)) {
        thread.queue().putBack(event);
        return MSG{std::exchange(input.leaving, HWND()), WM_MOUSELEAVE};
    }
    showHotScrollBar(input, hit.window, hit.part);
    // Comes before heldKeys() is read, so a press reports its own button: left with Shift gives
    // 0x0005, and its release 0x0004. Ignored clicks are recorded too.
    rememberButton(input, event);
    noteAim(input, event);
    const bool pressed = event.kind == MouseEvent::press;
    if (pressed) input.ignoresClick = isMeantForOther(input, hit, event);
    if (!hit.window) {
        if (!pressed || IsWindowEnabled(event.window)) return std::nullopt;
        if (letsIn(event.window, messageOf(event))) {
            // The frame is enabled now, so the same press goes through the hit test again and can
            // reach a window.
            thread.queue().putBack(event);
        } else {
            MessageBeep();
            activate(event.window, WA_CLICKACTIVE);
        }
        return std::nullopt;
    }
    // The flag is set anew at a press, so the release of an ignored press is dropped with it.
    if (input.ignoresClick && event.button != MouseButton::none) return std::nullopt;
    if (event.button != MouseButton::none) noteAct(input);
    if (pressed) noteAnswer(input, hit.window);
    if (event.kind == MouseEvent::wheel) return wheelMessage(input, hit, event);

    UINT message = messageOf(event);
    if (pressed && !input.capture && !activateByClick(hit, message)) return std::nullopt;
    if (!input.capture) {
        input.choosingCursor = true;
        SendMessage(
            hit.window, WM_SETCURSOR, hit.window.wparam(),
            static_cast<LPARAM>(MAKELONG(static_cast<WORD>(hit.part), static_cast<WORD>(message))));
    }
    // For the left button 0x0201 becomes 0x0203. WM_SETCURSOR above still names the plain press.
    if (pressed && isDoubleClick(input, hit, message, event)) message += kDoubleClick;
    if (hit.part != HTCLIENT) {
        // WM_MOUSEMOVE, 0x0200, becomes WM_NCMOUSEMOVE, 0x00A0. The part stands where the held
        // keys would, and the point stays in screen coordinates.
        return MSG{hit.window, message - kClientMessages, static_cast<WPARAM>(hit.part),
                   toParam(event.screen)};
    }
    return MSG{hit.window, message, heldKeys(input),
               toParam(ScreenToClient(hit.window, event.screen))};
}

HWND WindowFromPoint(POINT screen) {
    const HWND top = TopLevels::all().at(screen);
    return with(top, [&](WindowData& window) {
        return window.enabled() ? hitTest(window, screen).window : HWND();
    });
}

// Unlike hitTest(), this looks at direct children only, takes hidden and disabled ones too, and
// sends no message.
HWND ChildWindowFromPoint(HWND parent, POINT client) {
    return with(parent, [&](WindowData& window) {
        for (const WindowData& child : window.children) {
            if (child.covers(client - child.place.origin())) return child.handle;
        }
        return window.handle;
    });
}

}  // namespace tovan
