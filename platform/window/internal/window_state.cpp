/*
 * Shows, hides, minimises, maximises and enables windows, keeping the style bits, the desktop and
 * the input state in step. The public functions enter through with(), which pins the data, and
 * pass the work to setExtent(), setVisible() and changeInput(). These send messages whose handlers
 * may end the window or change it again, so `gone` and the current state are checked after such
 * calls. The desktop is told once the style bits have changed.
 */
#include "platform/window/desktop.h"
#include "platform/window/input.h"
#include "platform/window/input_pause.h"
#include "platform/window/internal/activation.h"
#include "platform/window/internal/other_processes.h"
#include "platform/window/internal/painting.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_arguments.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"
#include "platform/window/work_area.h"

/// Whether and how windows are shown, and whether they take input.
namespace tovan {

namespace {

void setStyleBits(WindowData& window, DWORD mask, DWORD bits) {
    window.style = (window.style & ~mask) | bits;
}

/// Where a maximised window goes, unless its program says otherwise.
RECT maximizedPlace(const WindowData& window) {
    const RECT area = workAreaAround(window.place);
    // Filled in with the work area beforehand, so a program that ignores the message gets a window
    // of that size, and one that answers may change size and position.
    MINMAXINFO info{.maxSize = {area.width(), area.height()},
                    .maxPosition = area.origin(),
                    .minTrackSize = {},
                    .maxTrackSize = {area.width(), area.height()}};
    SendMessage(window.handle, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&info));
    return RECT::at(info.maxPosition, {info.maxSize.x, info.maxSize.y});
}

/// The desktop sizes frames without asking, so it has to know beforehand.
void tellLeastSize(const WindowData& window) {
    if (window.parent || !isSizable(window)) return;
    // The least size starts at zero, which stands if the program does not answer.
    MINMAXINFO info{.maxTrackSize = {INT16_MAX, INT16_MAX}};
    SendMessage(window.handle, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&info));
    desktop().setLeastSize(window.handle, {info.minTrackSize.x, info.minTrackSize.y});
}

void showOrHide(WindowData& window, bool visible) {
    if (!visible && window.parent) uncover(window, window.place);
    setStyleBits(window, WS_VISIBLE, visible ? WS_VISIBLE : 0);
    // Comes after the style bit is set, so the window already counts as visible when its area is
    // marked for painting.
    if (visible) invalidate(window, window.bounds(), true, Spread::children);
    tellDesktop(window);
    // Input is withdrawn last, when the window already counts as hidden.
    if (!visible) withdrawInput(window);
}

/// Changes one of the things that decide whether the window takes input.
template <class Change>
void changeInput(WindowData& window, bool gives, const Change& change) {
    const bool before = window.enabled();
    // Sent while the window still takes input, so its procedure can break off a drag or a menu
    // before the state changes.
    if (before && !gives) SendMessage(window.handle, WM_CANCELMODE);
    change();
    const bool enabled = window.enabled();
    // Pauses and WS_DISABLED add up, and just a change of the sum of them is announced. A second
    // pause raises the count from 1 to 2 and stops here, as does ending one of two.
    if (enabled == before) return;
    tellDesktop(window);
    if (!enabled && GetFocus() == window.handle) SetFocus({});
    SendMessage(window.handle, WM_ENABLE, enabled);
    // The handler of WM_ENABLE may have ended the window.
    if (enabled && !window.gone) regainInput(window);
}

}  // namespace

bool isSizable(const WindowData& window) {
    return window.style & (WS_THICKFRAME | WS_MAXIMIZEBOX);
}

SizeKind extentOf(const WindowData& window) {
    // Has to be tested first, because a window that was minimised while maximised carries both
    // bits.
    if (window.style & WS_MINIMIZE) return SizeKind::minimized;
    return window.style & WS_MAXIMIZE ? SizeKind::maximized : SizeKind::restored;
}

void setExtent(WindowData& window, SizeKind extent) {
    if (extent == extentOf(window)) return;
    RECT place = window.place;
    if (extent == SizeKind::maximized) place = maximizedPlace(window);
    // A window that is minimised but was not maximised keeps its place, since minimising did not
    // store another one in normalPlace.
    if (extent == SizeKind::restored && window.style & WS_MAXIMIZE) place = window.normalPlace;
    // Asking for the maximised place sends a message, which may have ended the window.
    if (window.gone) return;
    ++window.placings;
    changeExtent(window, extent, place);
    if (extent == SizeKind::minimized) withdrawInput(window);
}

void changeExtent(WindowData& window, SizeKind extent, const RECT& place) {
    const bool changes = extent != extentOf(window);
    // Kept just on the way into the maximised state. If a maximised window is minimised and then
    // maximised again, WS_MAXIMIZE is still set, and normalPlace must not be overwritten with the
    // maximised rectangle.
    if (extent == SizeKind::maximized && !(window.style & WS_MAXIMIZE)) {
        window.normalPlace = window.place;
    }
    // What was maximised when it was minimised returns to that.
    if (extent == SizeKind::minimized) {
        window.style |= WS_MINIMIZE;
    } else {
        setStyleBits(window, WS_MINIMIZE | WS_MAXIMIZE,
                     extent == SizeKind::maximized ? WS_MAXIMIZE : 0);
    }
    const SIZE size = window.client.size();
    setPlace(window, place);
    tellDesktop(window);
    // With an unchanged client size, the window is still told that it is now minimised, maximised
    // or restored.
    if (changes && window.client.size() == size) sendSize(window);
}

void setVisible(WindowData& window, bool visible) {
    if (window.visible() == visible) return;
    SendMessage(window.handle, WM_SHOWWINDOW, visible, 0);
    // The handler of WM_SHOWWINDOW may have ended the window or already changed its visibility, so
    // both are looked at again.
    if (!window.gone && window.visible() != visible) showOrHide(window, visible);
    if (!window.gone && visible) tellLeastSize(window);
}

// Goes around setVisible(), so no WM_SHOWWINDOW is sent for a window that is ending.
void hideForEnd(WindowData& window) {
    if (window.visible()) showOrHide(window, false);
}

// Sets the extent first and the visibility second, so a hidden window appears at its final place.
// The answer is whether it was visible before, not whether the call worked.
bool ShowWindow(HWND window, Show how) {
    return with(window, [&](WindowData& data) {
        const bool before = data.visible();
        const bool restores = how == Show::restore || how == Show::normal;
        if (how == Show::minimized || how == Show::minimize) {
            setExtent(data, SizeKind::minimized);
        } else if (how == Show::maximized) {
            setExtent(data, SizeKind::maximized);
        } else if (restores) {
            // Both bits set means it was maximised before it was minimised, and it goes back to
            // that first; restoring it once more leads to normalPlace.
            const bool toMaximized = IsIconic(window) && data.style & WS_MAXIMIZE;
            setExtent(data, toMaximized ? SizeKind::maximized : SizeKind::restored);
        }
        if (data.gone) return before;
        setVisible(data, how != Show::hide);
        // Read after setVisible(), so hiding does not activate, and neither does minimising. Child
        // windows are left out too.
        const bool activates = !data.parent && data.visible() && !IsIconic(window) &&
                               how != Show::noActivate && !(data.exStyle & WS_EX_NOACTIVATE);
        // When activation is refused, flashing draws the user's attention instead.
        if (activates && !activate(window, WA_ACTIVE)) FlashWindow(window);
        return before;
    });
}

bool IsWindowVisible(HWND window) {
    return with(window, [](WindowData& data) { return data.shown(); });
}

bool EnableWindow(HWND window, bool enable) {
    return with(window, [&](WindowData& data) {
        const bool wasDisabled = data.style & WS_DISABLED;
        // The two are equal just when something has to change: enabling a disabled window, or
        // disabling one that is not. Enabling it during a pause clears the bit, but WM_ENABLE
        // waits until the last pause ends.
        if (enable == wasDisabled) {
            changeInput(data, enable,
                        [&] { setStyleBits(data, WS_DISABLED, enable ? 0 : WS_DISABLED); });
        }
        return wasDisabled;
    });
}

// Pauses are counted apart from WS_DISABLED, so they can nest and leave the program's own setting
// as it was.
InputPause::InputPause(HWND window) : window_(window) {
    with(window_, [](WindowData& data) { changeInput(data, false, [&] { ++data.inputPauses; }); });
}

InputPause::~InputPause() {
    with(window_, [](WindowData& data) { changeInput(data, true, [&] { --data.inputPauses; }); });
}

bool IsWindowEnabled(HWND window) {
    return with(window, [](WindowData& data) { return data.enabled(); });
}

bool IsIconic(HWND window) {
    // with() reaches the windows of this process alone, so the other process has to be asked.
    if (isInOtherProcess(window)) return callOtherProcess(RemoteCall::isMinimized, {window}) != 0;
    return with(window, [](WindowData& data) { return (data.style & WS_MINIMIZE) != 0; });
}

bool IsZoomed(HWND window) {
    // False for a window that is minimised, even if it will return to being maximised.
    return with(window, [](WindowData& data) { return extentOf(data) == SizeKind::maximized; });
}

void SetLayeredWindowAlpha(HWND window, BYTE alpha) {
    with(window, [&](WindowData& data) {
        data.alpha = alpha;
        tellDesktop(data);
    });
}

void AnimateWindow(HWND window, DWORD milliseconds, UINT flags) {
    with(window, [&](WindowData& data) {
        // Holds just during ShowWindow() and is reset afterwards, so later changes of visibility
        // do not fade.
        data.fade = flags & AW_BLEND ? milliseconds : 0;
        ShowWindow(window, flags & AW_HIDE ? Show::hide : Show::noActivate);
        data.fade = 0;
    });
}

}  // namespace tovan
