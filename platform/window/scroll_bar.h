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
    /// Where the user wants to be, by a code of WM_HSCROLL or WM_VSCROLL. A line is so long.
    int wantedPos(int code, int line) const;
    friend bool operator==(const SCROLLINFO&, const SCROLLINFO&) = default;
};

/// The scroll bars that a window has at its lower edge with WS_HSCROLL, and at its right with
/// WS_VSCROLL.
enum ScrollSide : int { SB_HORZ = 0, SB_VERT = 1 };

/// The user's wishes come as WM_HSCROLL and WM_VSCROLL; the window itself sets the new position.
SCROLLINFO GetScrollInfo(HWND window, ScrollSide side = SB_VERT);
/// Positions outside the range go to its end.
void SetScrollInfo(HWND window, const SCROLLINFO& info, bool redraw = true,
                   ScrollSide side = SB_VERT);
int GetScrollPos(HWND window, ScrollSide side = SB_VERT);
void SetScrollPos(HWND window, int pos, bool redraw = true, ScrollSide side = SB_VERT);

/// A scroll bar's state and look, wherever it stands.
class ScrollBar {
  public:
    explicit ScrollBar(ScrollSide side = SB_VERT) : side_(side) {}

    SCROLLINFO info;
    bool hot = false;
    bool held = false;

    /// Empty when all can be seen.
    RECT thumb(const RECT& bar) const;
    /// The position whose thumb begins there.
    int posAt(const RECT& bar, LONG begin) const;
    void paint(DC& dc, const RECT& bar) const;

  private:
    const ScrollSide side_;
};

struct InputState;
/// The mouse is over this part of the window now.
void showHotScrollBar(InputState& input, HWND window, int part);
/// Follows the mouse that has been pressed on a window's scroll bar.
void trackScrollBar(HWND window, ScrollSide side, POINT screen);

}  // namespace tovan
