#pragma once

#include "platform/drawing/dc.h"
#include "platform/window/procedure.h"

namespace tovan {

/// What a scroll bar stands for: the part that is seen of a whole.
struct SCROLLINFO {
    int min = 0;
    /// The last position of the whole. The first line shown can go up to max - page + 1.
    int max = 0;
    int page = 0;
    int pos = 0;
    /// Where the user holds the thumb, during SB_THUMBTRACK.
    int trackPos = 0;

    int lastPos() const;
    friend bool operator==(const SCROLLINFO&, const SCROLLINFO&) = default;
};

/// The vertical scroll bar that a window with WS_VSCROLL has at its right. The user's wishes come
/// as WM_VSCROLL; the window itself sets the new position.
SCROLLINFO GetScrollInfo(HWND window);
/// Positions outside the range go to its end.
void SetScrollInfo(HWND window, const SCROLLINFO& info, bool redraw = true);
int GetScrollPos(HWND window);
void SetScrollPos(HWND window, int pos, bool redraw = true);

/// A scroll bar's state and look, wherever it stands.
class ScrollBar {
  public:
    SCROLLINFO info;
    bool hot = false;
    bool held = false;

    /// Empty when all can be seen.
    RECT thumb(const RECT& bar) const;
    /// The position whose thumb begins there.
    int posAt(const RECT& bar, LONG top) const;
    void paint(DC& dc, const RECT& bar) const;
};

/// Follows the mouse that has been pressed on a window's scroll bar.
void trackScrollBar(HWND window, POINT screen);

}  // namespace tovan
