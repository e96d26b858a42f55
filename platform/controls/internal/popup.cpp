/*
 * Places a popup beside its anchor within the work area, cuts its window to rounded corners and
 * paints its ground and its chosen row. The window region and the painted outline share kCorner,
 * so they have to change together.
 */
#include "platform/controls/internal/popup.h"

#include <algorithm>

#include "platform/controls/look.h"
#include "platform/window/window.h"
#include "platform/window/work_area.h"

namespace tovan {

namespace {

constexpr SIZE kCorner{14, 14};
constexpr SIZE kRowCorner{8, 8};

/// The first of two places where `length` fits between the edges.
LONG fitting(LONG wanted, LONG otherwise, LONG length, LONG from, LONG to) {
    if (wanted >= from && wanted + length <= to) return wanted;
    if (otherwise >= from && otherwise + length <= to) return otherwise;
    // Between 0 and 1000, a length of 300 wanted at 800 moves back to 700. If the length exceeds
    // the space, the near edge wins and the far end sticks out.
    return std::max(from, std::min(wanted, to - length));
}

}  // namespace

RECT placePopup(const RECT& anchor, SIZE size, PopupSide side) {
    const RECT screen = workAreaAround(anchor);
    const bool below = side == PopupSide::below;
    const LONG x = below ? anchor.left : anchor.right;
    // Below an anchor from 100 to 200, a popup 150 wide starts at 100, or else at 50 to end flush
    // with the anchor.
    const LONG otherX = (below ? anchor.right : anchor.left) - size.cx;
    const LONG y = below ? anchor.bottom : anchor.top;
    const LONG otherY = (below ? anchor.top : anchor.bottom) - size.cy;
    return RECT::at({fitting(x, otherX, size.cx, screen.left, screen.right),
                     fitting(y, otherY, size.cy, screen.top, screen.bottom)},
                    size);
}

void roundPopup(HWND window) {
    // A window region counts from the window's own corner, not the screen's, and does not follow
    // later changes of size.
    const RECT all = RECT::at({}, GetWindowRect(window).size());
    SetWindowRgn(window, Region::roundRect(all, kCorner), false);
}

void paintPopup(DC& dc, const RECT& rect, COLORREF ground) {
    const COLORREF line = GetSysColor(SysColor::buttonShadow);
    // The outline cuts the corners; no other colour may show there.
    dc.FillRect(rect, line);
    look::paintBox(dc, rect, {ground, line}, kCorner);
}

COLORREF paintPopupChoice(DC& dc, const RECT& row, COLORREF ground) {
    const bool standard = colorScheme() == ColorScheme::standard;
    const COLORREF text = GetSysColor(standard ? SysColor::menuText : SysColor::highlightText);
    const COLORREF face =
        standard ? look::lifted(ground, text, true, false) : GetSysColor(SysColor::highlight);
    look::paintBox(dc, row, {face, face}, kRowCorner);
    // The caller needs this colour for the row's text, since it matches the face just painted.
    return text;
}

}  // namespace tovan
