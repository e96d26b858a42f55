/*
 * Keeps the mouse capture, the wish to hear of the mouse leaving and the cursor in the calling
 * thread's InputState, and tells the desktop when capture or cursor changes.
 */
#include "platform/window/input.h"

#include <utility>

#include "platform/window/desktop.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

namespace tovan {

namespace {

HWND changeCapture(HWND window) {
    InputState& input = WindowThread::current().input;
    const HWND before = std::exchange(input.capture, window);
    if (before == window) return before;
    desktop().grabMouse(GetTopLevelWindow(window));
    // Sent only once input.capture holds the new window, so a handler that calls GetCapture()
    // finds that one.
    if (before) SendMessage(before, WM_CAPTURECHANGED, 0, window.lparam());
    return before;
}

}  // namespace

HWND SetCapture(HWND window) {
    return changeCapture(IsWindow(window) ? window : HWND());
}

HWND GetCapture() {
    return WindowThread::current().input.capture;
}

void ReleaseCapture() {
    changeCapture({});
}

void TrackMouseEvent(HWND window) {
    WindowThread::current().input.leaving = window;
}

void chooseCursor(const Cursor& cursor) {
    InputState& input = WindowThread::current().input;
    input.cursor = cursor;
    if (!input.choosingCursor) showCursor(input);
}

// Ends the time in which chooseCursor() only notes the cursor, so that the last one noted is
// shown, and only if it differs.
void showCursor(InputState& input) {
    input.choosingCursor = false;
    if (input.shownCursor == input.cursor) return;
    input.shownCursor = input.cursor;
    desktop().setCursor(input.cursor);
}

POINT GetMessagePos() {
    return WindowThread::current().lastMessage.point;
}

DWORD GetDoubleClickTime() {
    return 500;
}

DWORD GetCaretBlinkTime() {
    return 530;
}

void MessageBeep(Beep) {
    desktop().beep();
}

}  // namespace tovan
