#pragma once

#include "platform/base/geometry.h"
#include "platform/window/procedure.h"

namespace tovan {

/// The work area of the monitor that holds the middle of a place, or else of the nearest one.
RECT workAreaAround(const RECT& place);
/// The same for a window; that of the main screen without one.
RECT workAreaOf(HWND window);

}  // namespace tovan
