#pragma once

#include "platform/drawing/dc.h"
#include "platform/window/internal/window_data.h"

/// The borders of windows: a thin line with round corners or, around the child that the keyboard
/// works in, a ring. The corners reach into the client area, so a border comes last, when all that
/// is inside has been painted.
namespace tovan {

/// (0, 0) is the window's corner.
void paintBorder(WindowData& window, DC& dc);
/// Puts the borders back over what a window inside of them has painted, in its own coordinates.
void restoreBorders(WindowData& window, const Region& painted);
/// To be called when the keyboard comes to the window or leaves it.
void redrawBorder(HWND window);

}  // namespace tovan
