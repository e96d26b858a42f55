#pragma once

#include "platform/drawing/dc.h"
#include "platform/window/internal/window_data.h"

/// Which parts of windows need painting, for the parts of the window system that change what is
/// seen.
namespace tovan {

enum class Spread {
    /// The window alone.
    window,
    /// The children too, unless the window is clipped to leave them out.
    byStyle,
    /// All windows inside.
    children,
};

/// Has an area painted, given in the window's own coordinates. Hidden windows need nothing.
void invalidate(WindowData& window, const RECT& area, bool erase, Spread spread);
/// Has everything painted that lies in an area of the window that holds this one, and below it.
void uncover(const WindowData& window, const RECT& place);
/// Sends WM_PAINT even if there is nothing to paint.
void requestPaint(WindowData& window);
void validate(WindowData& window);

/// The next window to get WM_PAINT; outer windows come first.
HWND nextToPaint(WindowThread& thread);
/// Has the window paint what needs it.
void sendPaint(HWND window);
void paintNow(WindowData& window, Spread spread);

/// The part of an area that can be seen, in the coordinates of the top-level window's picture.
Region visiblePart(const WindowData& window, const RECT& area, bool leaveOutChildren);

/// (0, 0) is the window's corner.
void paintScrollBars(const WindowData& window, DC& dc);

}  // namespace tovan
