#include "launcher/hubcontrols/list_header.h"

#include "launcher/controls/parent_messages.h"
#include "launcher/skin/bitmap_element.h"
#include "platform/controls/look.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan::launcher {
namespace {

constexpr WPARAM kFlashTimer = 1;
/// Between a header and its first row.
constexpr LONG kRowsGap = 2;

bool clicks(int key) {
    return key == VK_RETURN || key == VK_SPACE;
}

}  // namespace

WNDCLASSEX& ListHeader::windowClass() const {
    static WNDCLASSEX kind{.className = u"TovanListHeader",
                           .style = CS_HREDRAW | CS_VREDRAW,
                           .cursor = Cursor(SystemCursor::arrow)};
    return kind;
}

const MessageMap& ListHeader::messages() const {
    static const MessageMap map(
        {
            on<WM_MOUSEMOVE>(&ListHeader::OnMouseMove),
            on<WM_MOUSELEAVE>(&ListHeader::OnMouseLeave),
            on<WM_SETCURSOR>(&ListHeader::OnSetCursor),
            on<WM_LBUTTONDOWN>(&ListHeader::OnLButtonDown),
            on<WM_LBUTTONUP>(&ListHeader::OnLButtonUp),
            on<WM_KEYDOWN>(&ListHeader::OnKeyDown),
            onMessage(WM_GETDLGCODE, &ListHeader::OnGetDlgCode),
            on<WM_SETFOCUS>(&ListHeader::OnFocusChanged),
            on<WM_KILLFOCUS>(&ListHeader::OnFocusChanged),
            on<WM_UPDATEUISTATE>(&ListHeader::OnFocusChanged),
            on<WM_TIMER>(&ListHeader::OnTimer),
        },
        XMLControlImpl::messages());
    return map;
}

RECT ListHeader::rowRect(int row) const {
    const LONG width = clientArea().width();
    if (row == kHeader) return {0, 0, width, style_.headerHeight};
    return RECT::at({0, style_.headerHeight + kRowsGap + row * style_.taskHeight},
                    {width, style_.taskHeight});
}

void ListHeader::click(int) {
    NMHDR record;
    notifyParent(hwnd(), NM_CLICK, record);
}

// Mouse and keyboard

std::optional<int> ListHeader::clickableRowAt(POINT point) const {
    for (int row = kHeader; row < shownRows(); ++row) {
        if (rowRect(row).contains(point) && isClickable(row)) return row;
    }
    return std::nullopt;
}

void ListHeader::setHot(std::optional<int> row) {
    if (std::exchange(hot_, row) != row) redraw();
}

void ListHeader::OnMouseMove(unsigned, POINT at) {
    setHot(clickableRowAt(at));
    TrackMouseEvent(hwnd());
}

Answer ListHeader::OnSetCursor() {
    if (!clickableRowAt(ScreenToClient(hwnd(), GetCursorPos()))) return passOn();
    SetCursor(Cursor(SystemCursor::hand));
    return true;
}

void ListHeader::OnLButtonDown(unsigned, POINT at) {
    pressed_ = clickableRowAt(at);
    cursor_ = pressed_.value_or(cursor_);
    if (GetWindowStyle(hwnd()) & WS_CHILD) SetFocus(hwnd());
    // What comes by itself waits until the click is over.
    if (pressed_) SetCapture(hwnd());
    redraw();
}

void ListHeader::OnLButtonUp(unsigned, POINT at) {
    const auto row = std::exchange(pressed_, std::nullopt);
    if (GetCapture() == hwnd()) ReleaseCapture();
    if (row && row == clickableRowAt(at)) click(*row);
}

LRESULT ListHeader::OnGetDlgCode(const MSG& question) const {
    const auto* stroke = reinterpret_cast<const MSG*>(question.lparam);
    if (!stroke || stroke->message != WM_KEYDOWN) return 0;
    const auto key = static_cast<int>(stroke->wparam);
    return clicks(key) || rowForKey(key) ? LRESULT{DLGC_WANTALLKEYS} : 0;
}

Answer ListHeader::OnKeyDown(int key, LPARAM) {
    if (clicks(key)) {
        click(cursor_);
        return 0;
    }
    const auto row = rowForKey(key);
    if (!row) return passOn();
    cursor_ = *row;
    SendMessage(hwnd(), WM_CHANGEUISTATE, MAKELONG(UIS_CLEAR, UISF_HIDEFOCUS));
    redraw();
    return 0;
}

Answer ListHeader::OnFocusChanged() {
    redraw();
    return passOn();
}

// Flashing

void ListHeader::startFlash(DWORD period) {
    if (!std::exchange(flashing_, true)) SetTimer(hwnd(), kFlashTimer, period);
}

void ListHeader::StopFlash() {
    if (!std::exchange(flashing_, false)) return;
    KillTimer(hwnd(), kFlashTimer);
    flashPhase_ = false;
    redraw();
}

void ListHeader::OnTimer() {
    flashPhase_ = flashing_ && !flashPhase_;
    redraw();
}

// Painting

void ListHeader::redraw() {
    InvalidateRect(hwnd());
}

void ListHeader::PaintDoubleBuffered(DC& target, const RECT& area) {
    const RECT client = clientArea();
    MemoryDC dc(client.size());
    DrawBackground(dc, client);
    dc.SelectPen({.width = 0});
    dc.SelectBrush(Brush(style_.itemBackClr));
    dc.RoundRect(client, look::cornerOf(GetHeaderRect()));
    dc.SetBkTransparent(true);
    paint(dc);
    if (showsCursor()) look::paintFocusRing(dc, rowRect(cursor_));
    target.BitBlt(area, dc, area.origin());
}

void ListHeader::paintGround(DC& dc, const Row& row) const {
    const RECT place = rowRect(row.index);
    const bool flashed = row.flashes && flashPhase_;
    const bool hot = hot_ == row.index && isClickable(row.index);
    const COLORREF ground = flashed ? style_.categoryBackFlashClr
                                    : look::lifted(row.ground, style_.itemTextSelClr, hot, false);
    look::paintBox(dc, place, {ground, ground});
    if (flashed || hot) return;
    for (const BitmapElement* bar : {row.bar, row.barAbove}) {
        if (bar) bar->Draw(dc, place);
    }
}

void ListHeader::paintTitle(DC& dc, std::u16string_view title, LONG left,
                            const BitmapElement* indicator) const {
    RECT room = GetHeaderRect();
    room.left = left;
    room.right -= style_.iconLeft;
    if (indicator) {
        const SIZE size = indicator->GetRect().size();
        room.right -= size.cx;
        indicator->Draw(dc, RECT::at({room.right, (room.height() - size.cy) / 2}, size));
    }
    dc.DrawText(title, room, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

}  // namespace tovan::launcher
