/*
 * Reads the display's scale and contrast, and runs message loops for a limited time. PumpMessages
 * raises a negative time to 0 and picks a loop: the thread's own, or in dialog mode one that
 * offers each message to IsDialogMessage first.
 */
#include "launcher/foundation/window_helpers.h"

#include <algorithm>

#include "platform/base/time.h"
#include "platform/drawing/color.h"
#include "platform/drawing/scale.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

/// False for WM_QUIT.
bool processForDialog(MSG& message, HWND dialog) {
    if (message.message == WM_QUIT) {
        // PeekMessage has already taken WM_QUIT from the queue, so it is posted again, with its
        // exit code, for the outer loop.
        PostQuitMessage(static_cast<int>(message.wparam));
        return false;
    }
    if (!dialog || !IsDialogMessage(dialog, message)) {
        TranslateMessage(message);
        DispatchMessage(message);
    }
    return true;
}

bool pumpForDialog(DWORD milliseconds, HWND dialog) {
    const DWORD begin = GetTickCount();
    while (true) {
        std::optional<MSG> message = PeekMessage();
        if (message && !processForDialog(*message, dialog)) return false;
        // Unsigned subtraction survives a wrap of the tick count: from 0xFFFFFFF0 to 0x10 gives
        // 32. The check below keeps the remaining time from going under 0.
        const DWORD passed = GetTickCount() - begin;
        if (passed >= milliseconds) return true;
        WaitMessage(milliseconds - passed);
    }
}

}  // namespace

double GetDpiScale() {
    constexpr double kNormalDpi = 96;
    return textResolution() / kNormalDpi;
}

bool IsLargeFontDpi() {
    static const bool isLarge = GetDpiScale() > 1;
    return isLarge;
}

HighContrastMode GetHighContrastMode() {
    if (colorScheme() == ColorScheme::standard) return kHighContrastOff;
    return GetSysColor(SysColor::window) == RGB(0, 0, 0) ? kHighContrastBlack : kHighContrastLight;
}

RECT GetWindowRectInParent(HWND window) {
    return GetPlace(window);
}

bool PumpMessages(int milliseconds, bool dialogMode, HWND dialog) {
    const auto time = static_cast<DWORD>(std::max(milliseconds, 0));
    return dialogMode ? pumpForDialog(time, dialog) : MessageLoop::pump(time);
}

}  // namespace tovan::launcher
