/*
 * Takes the capture for a window and runs a nested message loop whose filter keeps back that
 * window's mouse messages until the hold ends.
 */
#include "platform/window/internal/mouse_hold.h"

#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan {

bool holdMouse(HWND window, const std::function<bool(const MSG&)>& each) {
    bool released = false;
    const MessageFilter filter([&](MSG& message) {
        // A WM_LBUTTONUP that `each` claims returns here and does not count as the release.
        if (each(message)) return true;
        const bool own = message.window == window;
        if (own && message.message == WM_LBUTTONUP) released = true;
        const bool mouse = message.message >= WM_MOUSEFIRST && message.message <= WM_MOUSELAST;
        return own && mouse;
    });
    SetCapture(window);
    MessageLoop::runUntil([&] { return released || GetCapture() != window; });
    if (GetCapture() == window) ReleaseCapture();
    return released;
}

}  // namespace tovan
