#pragma once

#include "platform/window/internal/window_data.h"
#include "platform/window/message_values.h"

/// Placing and showing windows, for the parts of the window system that do it from the inside.
namespace tovan {

/// The client area that a window's place and styles leave.
RECT clientArea(const WindowData& window);
/// Where a scroll bar stands that the window has, from the window's corner.
RECT scrollBarArea(const WindowData& window, ScrollSide side);
/// Puts the window there, tells it by WM_MOVE and WM_SIZE, and has painted what has changed.
void setPlace(WindowData& window, const RECT& place, bool redraw = true);
/// After a change of styles that add or take away a part of the frame.
void updateFrame(WindowData& window);
void sendSize(const WindowData& window);
void sendMove(const WindowData& window);

void setVisible(WindowData& window, bool visible);
void setExtent(WindowData& window, SizeKind extent);
/// The same, to a place that is already known.
void changeExtent(WindowData& window, SizeKind extent, const RECT& place);
SizeKind extentOf(const WindowData& window);
/// Whether the person may change its size.
bool isSizable(const WindowData& window);
/// Takes a window off the screen without telling it; it is about to end.
void hideForEnd(WindowData& window);

/// Tells the desktop how a top-level window stands now; nothing for other windows.
void tellDesktop(const WindowData& window);

/// Ends a window whose thread is ending too: nobody is there to get messages.
void endSilently(WindowData& window);

}  // namespace tovan
