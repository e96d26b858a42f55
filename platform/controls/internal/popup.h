#pragma once

#include "platform/drawing/dc.h"
#include "platform/window/procedure.h"

/// What menus, open lists and tips have in common: windows that float beside what has opened them.
namespace tovan {

enum class PopupSide { below, beside };

/// Where a window of that size has room on the screen: below the rectangle or on its right if it
/// can be, else on the other side.
RECT placePopup(const RECT& anchor, SIZE size, PopupSide side);

/// Gives the window the outline that goes with paintPopup().
void roundPopup(HWND window);
/// The ground and the line around it.
void paintPopup(DC& dc, const RECT& rect, COLORREF ground);
/// The ground of what mouse or keyboard have come to; returns the colour of its text.
COLORREF paintPopupChoice(DC& dc, const RECT& row, COLORREF ground);

}  // namespace tovan
