#pragma once

#include "platform/window/window.h"

namespace tovan::launcher {

/// Dots per inch for texts, divided by the normal 96.
double GetDpiScale();
/// Whether that was above 1 when this was first asked: layouts must not change their mind.
bool IsLargeFontDpi();

enum HighContrastMode : int {
    kHighContrastOff = 0,
    kHighContrastLight = 1,
    /// Windows have a black background.
    kHighContrastBlack = 2,
};
HighContrastMode GetHighContrastMode();

/// In the client coordinates of the parent.
RECT GetWindowRectInParent(HWND window);

/// Handles the thread's messages for that long; with 0 or less, those that are there. In dialog
/// mode the keys of `dialog` take the place of the thread's message filters, and with no time it is
/// one message. False at WM_QUIT, which stays for the loop around this one.
bool PumpMessages(int milliseconds, bool dialogMode = false, HWND dialog = {});

}  // namespace tovan::launcher
