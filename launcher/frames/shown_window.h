#pragma once

#include "platform/window/window.h"

namespace tovan::launcher {

/// Shows and enables a child of a view, or hides and disables it. The focus does not stay in a
/// window that cannot take keys: it goes to the parent.
void presentWindow(HWND window, bool shown, bool enabled = true);

}  // namespace tovan::launcher
