/*
 * Reads and changes the styles, procedure, number, class name and text of a window. Access to the
 * data goes through with(), so it happens on the window's thread, and an unknown window yields a
 * zero, null or empty answer. Text goes through messages instead, which leaves its storage to the
 * window's procedure.
 */
#include "platform/window/internal/painting.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_arguments.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

/// What a window is, and changing it while the window lives.
namespace tovan {

namespace {

// Works on either style word, chosen by the member pointer, and returns false without side effects
// when nothing changes.
bool changeStyle(WindowData& window, DWORD WindowData::*style, DWORD to) {
    if (window.*style == to) return false;
    // The new value is stored first, so visible() below already answers for it. Changing 6 to 3
    // leaves 5 in `changed`, the bits that differ.
    const DWORD changed = std::exchange(window.*style, to) ^ to;
    const bool shows = style == &WindowData::style && changed & WS_VISIBLE;
    if (shows && window.visible()) invalidate(window, window.bounds(), true, Spread::children);
    if (shows && !window.visible()) uncover(window, window.place);
    tellDesktop(window);
    updateFrame(window);
    return true;
}

}  // namespace

DWORD GetWindowStyle(HWND window) {
    return with(window, [](WindowData& data) { return data.style; });
}

DWORD GetWindowExStyle(HWND window) {
    return with(window, [](WindowData& data) { return data.exStyle; });
}

bool ModifyStyle(HWND window, DWORD remove, DWORD add) {
    return with(window, [&](WindowData& data) {
        const DWORD before = data.style;
        // Removal comes before adding, so a bit named in both ends up set: 6 with 2 removed and 3
        // added gives 7.
        if (!changeStyle(data, &WindowData::style, (before & ~remove) | add)) return false;
        SendMessage(window, WM_STYLECHANGED, before, static_cast<LPARAM>(data.style));
        return true;
    });
}

bool ModifyStyleEx(HWND window, DWORD remove, DWORD add) {
    return with(window, [&](WindowData& data) {
        return changeStyle(data, &WindowData::exStyle, (data.exStyle & ~remove) | add);
    });
}

WNDPROC GetWindowProcedure(HWND window) {
    return with(window, [](WindowData& data) { return data.procedure; });
}

WNDPROC SetWindowProcedure(HWND window, WNDPROC procedure) {
    // Hands back the previous procedure, which a replacement needs for passing messages on.
    return with(window, [&](WindowData& data) { return std::exchange(data.procedure, procedure); });
}

int GetDlgCtrlID(HWND window) {
    return with(window, [](WindowData& data) { return data.id; });
}

int SetDlgCtrlID(HWND window, int id) {
    return with(window, [&](WindowData& data) { return std::exchange(data.id, id); });
}

std::u16string GetClassName(HWND window) {
    return with(window, [](WindowData& data) { return data.kind->className; });
}

std::u16string GetWindowText(HWND window) {
    // Stays empty if the window's procedure writes nothing into it.
    std::u16string text;
    SendMessage(window, WM_GETTEXT, 0, toParam(text));
    return text;
}

bool SetWindowText(HWND window, std::u16string_view text) {
    return SendMessage(window, WM_SETTEXT, 0, toParam(text)) != 0;
}

}  // namespace tovan
