/*
 * Answers mouse and keyboard messages that a program has left alone. Presses and keys mostly
 * become messages of a higher level, such as WM_SYSCOMMAND, WM_CONTEXTMENU or WM_HELP, which the
 * program can handle in its turn. Questions about cursor and activation go to the parent first, so
 * they climb to the top-level window as long as the windows on the way leave them to these
 * functions too.
 */
#include "platform/window/input.h"
#include "platform/window/internal/default_answers.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"
#include "platform/window/scroll_bar.h"

/// What windows do with mouse and keyboard when their program does nothing.
namespace tovan::defaults {

namespace {

/// The parent of a child; none for a top-level window.
HWND parentOf(HWND window) {
    return with(window,
                [](WindowData& data) { return data.parent ? data.parent->handle : HWND(); });
}

SystemCursor borderCursor(int part) {
    switch (part) {
        case HTLEFT:
        case HTRIGHT:
            return SystemCursor::sizeWE;
        case HTTOP:
        case HTBOTTOM:
            return SystemCursor::sizeNS;
        case HTTOPLEFT:
        case HTBOTTOMRIGHT:
            return SystemCursor::sizeNWSE;
        case HTTOPRIGHT:
        case HTBOTTOMLEFT:
            return SystemCursor::sizeNESW;
        default:
            return SystemCursor::arrow;
    }
}

}  // namespace

LRESULT hitTest(HWND window, POINT screen) {
    return with(window, [&](WindowData& data) -> LRESULT {
        // Relative to the window's origin, like the client area: with the origin at 100, 50 the
        // screen point 130, 90 becomes 30, 40.
        const POINT point = screen - data.screenOrigin();
        if (!data.covers(point)) return HTNOWHERE;
        if (data.client.contains(point)) return HTCLIENT;
        if (scrollBarArea(data, SB_VERT).contains(point)) return HTVSCROLL;
        // What is in the window but in none of these areas is border. Captions and sizing edges
        // are not told apart here.
        return scrollBarArea(data, SB_HORZ).contains(point) ? HTHSCROLL : HTBORDER;
    });
}

LRESULT setCursor(const MSG& message) {
    // Windows around this one may show a cursor of theirs over all that is in them.
    if (passToParent(message)) return true;
    const auto [hit, part] = MessageArguments<WM_SETCURSOR>::unpack(message);
    // A child has passed its message up. With false from here, it goes on to set its own cursor.
    if (hit && hit != message.window) return false;
    const Cursor own = part == HTCLIENT
                           ? with(hit, [](WindowData& data) { return data.kind->cursor; })
                           : Cursor(borderCursor(part));
    // A class without a cursor gets the arrow, so that none from another window stays.
    SetCursor(own ? own : Cursor(SystemCursor::arrow));
    return static_cast<bool>(hit);
}

LRESULT mouseActivate(const MSG& message) {
    const LRESULT answer = passToParent(message);
    // A top-level window has no parent to ask and says MA_ACTIVATE, which its children then pass
    // on as their own answer.
    return answer ? answer : MA_ACTIVATE;
}

LRESULT pressBorder(HWND window, int part, POINT screen) {
    if (part == HTVSCROLL || part == HTHSCROLL) {
        trackScrollBar(window, part == HTVSCROLL ? SB_VERT : SB_HORZ, screen);
    } else if (part == HTCAPTION) {
        // The low bits of a system command carry details; HTCAPTION there says that the move began
        // with the mouse on the caption.
        SendMessage(window, WM_SYSCOMMAND, SC_MOVE | UINT{HTCAPTION}, toParam(screen));
    } else if (part >= HTLEFT && part <= HTBOTTOMRIGHT) {
        // The codes from HTLEFT to HTBOTTOMRIGHT are consecutive, so HTLEFT gives SC_SIZE + 1 and,
        // in the numbering of Win32, HTBOTTOMRIGHT gives SC_SIZE + 8.
        const auto border = static_cast<UINT>(part - HTLEFT + 1);
        SendMessage(window, WM_SYSCOMMAND, SC_SIZE + border, toParam(screen));
    }
    return 0;
}

LRESULT doubleClickBorder(HWND window, int part, POINT screen) {
    // Elsewhere the second click counts as one more press, so quick clicks on a scroll bar all
    // take effect.
    if (part != HTCAPTION) return pressBorder(window, part, screen);
    if (GetWindowStyle(window) & WS_MAXIMIZEBOX) {
        SendMessage(window, WM_SYSCOMMAND, IsZoomed(window) ? SC_RESTORE : SC_MAXIMIZE);
    }
    return 0;
}

LRESULT releaseRight(HWND window, unsigned, POINT client) {
    // The button message has client coordinates, but WM_CONTEXTMENU carries those of the screen.
    SendMessage(window, WM_CONTEXTMENU, window.wparam(), toParam(ClientToScreen(window, client)));
    return 0;
}

LRESULT contextMenu(HWND window, HWND clicked, POINT screen) {
    if (const HWND parent = parentOf(window)) {
        // The window that was clicked stays the same on the way up, so a parent can tell which
        // child is meant.
        SendMessage(parent, WM_CONTEXTMENU, clicked.wparam(), toParam(screen));
    }
    return 0;
}

LRESULT passToParent(const MSG& message) {
    const HWND parent = parentOf(message.window);
    // Without a parent the result is 0, which the callers above take for no answer.
    return parent ? SendMessage(parent, message.message, message.wparam, message.lparam) : 0;
}

LRESULT keyDown(HWND window, int key, LPARAM) {
    if (key == VK_F1) SendMessage(window, WM_HELP);
    return 0;
}

LRESULT systemKeyDown(HWND window, int key, LPARAM) {
    // Stands for a menu opened by key, which has no mouse position.
    constexpr POINT kByKeyboard{-1, -1};
    if (key == VK_F4 && isKeyDown(VK_MENU)) {
        // Posted, so that the window closes only after this key has been dealt with. From within a
        // control it is the top-level window that closes.
        PostMessage(GetTopLevelWindow(window), WM_SYSCOMMAND, SC_CLOSE);
    } else if (key == VK_F10 && isKeyDown(VK_SHIFT)) {
        SendMessage(window, WM_CONTEXTMENU, window.wparam(), toParam(kByKeyboard));
    }
    return 0;
}

LRESULT keyUp(HWND window, int key, LPARAM) {
    if (key == VK_APPS)
        SendMessage(window, WM_CONTEXTMENU, window.wparam(), toParam(POINT{-1, -1}));
    return 0;
}

LRESULT cancelMode(HWND window) {
    // Another window's capture is left alone.
    if (GetCapture() == window) ReleaseCapture();
    return 0;
}

}  // namespace tovan::defaults
