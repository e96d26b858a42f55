/*
 * Lays out, scrolls and hit-tests rows of equal height, in one column or as tiles side by side.
 * layOut() settles the row height, the rows per line and the scroll bars; rowRect(), rowAt() and
 * rowsIn() compute places from these and the scroll position. Scroll bars, wheel and
 * ensureVisible() go through scrollTo(), which clamps, repaints and calls scrolled(). Mouse moves
 * update the hot row and the tip for cut text.
 */
#include "platform/controls/internal/row_view.h"

#include <utility>

#include "platform/window/input.h"
#include "platform/window/metrics.h"
#include "platform/window/paint.h"

namespace tovan {

namespace {

/// Above and below the text of a row together.
constexpr LONG kAir = 12;
constexpr LONG kAirAroundIcons = 8;
/// One notch of the wheel.
constexpr int kWheelRows = 3;

}  // namespace

const MessageMap& RowView::rowMessages() {
    static const MessageMap map{
        {
            on<WM_SIZE>(&RowView::resized),
            on<WM_HSCROLL>(&RowView::scrollAcross),
            on<WM_VSCROLL>(&RowView::scrollDown),
            on<WM_MOUSEWHEEL>(&RowView::turnWheel),
            on<WM_MOUSEMOVE>(&RowView::followMouse),
            on<WM_MOUSELEAVE>(&RowView::mouseLeft),
            on<WM_GETDLGCODE>(&RowView::wantedKeys),
        },
        commonMessages(),
    };
    return map;
}

// Layout

void RowView::setRowHeight(LONG height) {
    wantedRowHeight_ = height;
    layOut();
    redraw();
}

SIZE RowView::contentSize() const {
    // Rounds up to whole lines: 10 rows with 3 side by side take 4.
    return {contentWidth(), (rowCount() + across_ - 1) / across_ * rowHeight_};
}

void RowView::layOut() {
    MemoryDC dc;
    dc.SelectFont(font());
    const LONG line = dc.GetTextMetrics().height;
    rowHeight_ = wantedRowHeight_ > 0 ? wantedRowHeight_
                                      : std::max(line + kAir, iconHeight() + kAirAroundIcons);

    const LONG bar = GetSystemMetrics(SM_CXVSCROLL);
    const RECT client = this->client();
    // The room as if there were no bars, so that those already shown do not sway the decision.
    const SIZE room{client.width() + (has(WS_VSCROLL) ? bar : 0),
                    client.height() + (has(WS_HSCROLL) ? bar : 0) - titleHeight()};
    bool right = false;
    bool below = false;
    // Each bar takes room that may make the other one necessary.
    for (int i = 0; i < 2; ++i) {
        const LONG width = room.cx - (right ? bar : 0);
        // Has to be set before contentSize(), which divides by it.
        across_ = tileWidth() > 0 ? static_cast<int>(std::max<LONG>(width / tileWidth(), 1)) : 1;
        const SIZE content = contentSize();
        // With bars of 17, a room of 200 by 100 and content of 210 by 95, the first pass finds
        // only the lower bar needed. That leaves a height of 83, so the second pass adds the right
        // one.
        right = scrolls() && content.cy > room.cy - (below ? bar : 0);
        below = scrolls() && content.cx > room.cx - (right ? bar : 0);
    }
    const SIZE content = contentSize();
    const DWORD bars = (below ? WS_HSCROLL : 0) | (right ? WS_VSCROLL : 0);
    ModifyStyle(window(), (WS_HSCROLL | WS_VSCROLL) & ~bars, bars);

    const SIZE shown = page().size();
    SetScrollInfo(window(), {.max = content.cx - 1, .page = shown.cx, .pos = pos_.x}, true,
                  SB_HORZ);
    SetScrollInfo(window(), {.max = content.cy - 1, .page = shown.cy, .pos = pos_.y});
    // Fewer rows or a larger window may leave the position past the end; this pulls it back.
    scrollTo(pos_);
}

Answer RowView::resized() {
    layOut();
    // scrollTo() stays silent if the position is the same, but a new size has to be told as well.
    scrolled();
    return passOn();
}

// Scrolling

void RowView::scrollTo(POINT pos) {
    const SIZE content = contentSize();
    const SIZE shown = page().size();
    pos.x = std::clamp<LONG>(pos.x, 0, std::max<LONG>(content.cx - shown.cx, 0));
    pos.y = std::clamp<LONG>(pos.y, 0, std::max<LONG>(content.cy - shown.cy, 0));
    if (pos == pos_) return;
    pos_ = pos;
    SetScrollPos(window(), pos.x, true, SB_HORZ);
    SetScrollPos(window(), pos.y);
    redraw();
    // The rows have moved under a mouse that may be still, so another one may be hot now.
    if (hotRow_ >= 0) setHotRow(rowAt(ScreenToClient(window(), GetCursorPos())));
    scrolled();
}

void RowView::ensureVisible(int row) {
    if (row < 0 || row >= rowCount()) return;
    const LONG top = row / across_ * rowHeight_;
    // In one column with rows of 20 and a page of 100, row 9 starts at 180: positions from 100 to
    // 180 show it whole, and the nearest is taken. A row higher than the page is shown from its
    // top.
    const LONG lowest = std::max(top + rowHeight_ - page().height(), 0);
    scrollTo({pos_.x, std::clamp(pos_.y, std::min(lowest, top), top)});
}

void RowView::scroll(ScrollSide side, int code) {
    const int pos = GetScrollInfo(window(), side).wantedPos(code, rowHeight_);
    scrollTo(side == SB_HORZ ? POINT{pos, pos_.y} : POINT{pos_.x, pos});
}

Answer RowView::turnWheel(int turned, POINT) {
    if (!has(WS_VSCROLL)) return passOn();
    // A turn of 120 with rows of 30 moves 90. Multiplying first keeps parts of a notch: 40 moves
    // 30.
    scrollTo({pos_.x, pos_.y - turned * kWheelRows * rowHeight_ / WHEEL_DELTA});
    return 0;
}

// Places

RECT RowView::page() const {
    RECT page = client();
    page.top = std::min(titleHeight(), page.bottom);
    return page;
}

RECT RowView::rowRect(int row) const {
    const RECT page = this->page();
    const LONG top = page.top + row / across_ * rowHeight_ - pos_.y;
    // Tiles share the width: a page of 310 with 3 across gives each 103.
    const LONG width = std::max(contentWidth(), page.width()) / across_;
    const LONG left = row % across_ * width - pos_.x;
    return {left, top, left + width, top + rowHeight_};
}

int RowView::rowAt(POINT point) const {
    const RECT page = this->page();
    if (!page.contains(point)) return -1;
    const int first = (point.y - page.top + pos_.y) / rowHeight_ * across_;
    // The last line may be short, and dividing the width may leave a strip at the right, so each
    // row of the line is tried.
    for (int row = first; row < std::min(first + across_, rowCount()); ++row) {
        if (rowRect(row).contains(point)) return row;
    }
    return -1;
}

std::pair<int, int> RowView::rowsIn(const RECT& area) const {
    const RECT page = this->page();
    const RECT part = area.intersected(page);
    if (part.empty()) return {0, 0};
    const LONG offset = pos_.y - page.top;
    // Rounds up to take in a row that is only touched: unscrolled, in one column with rows of 20,
    // the area from 30 to 70 gives {1, 4}. For an area below the last row the first number can
    // exceed the second.
    const int end = (part.bottom + offset + rowHeight_ - 1) / rowHeight_ * across_;
    return {(part.top + offset) / rowHeight_ * across_, std::min(end, rowCount())};
}

void RowView::redrawRow(int row) {
    if (row < 0) return;
    const RECT rect = rowRect(row).intersected(page());
    if (!rect.empty()) InvalidateRect(window(), &rect);
}

// Mouse and keyboard

bool RowView::marksRow(bool isSelection) const {
    const bool framed = has(WS_BORDER) || GetWindowExStyle(window()) & WS_EX_CLIENTEDGE;
    return showsFocus() && !(framed && isSelection);
}

Answer RowView::followMouse(unsigned, POINT point) {
    setHotRow(rowAt(point));
    tellWholeText(point);
    return passOn();
}

void RowView::tellWholeText(POINT point) {
    const auto cell = textAt(point);
    if (!cell) return wholeText_.follow(point);
    MemoryDC dc;
    dc.SelectFont(cell->font);
    const bool isCut = dc.GetTextExtent(cell->text).cx > cell->place.width();
    isCut ? wholeText_.follow(point, cell->place, cell->text) : wholeText_.follow(point);
}

Answer RowView::mouseLeft() {
    setHotRow(-1);
    return passOn();
}

void RowView::setHotRow(int row) {
    if (row == hotRow_) return;
    redrawRow(std::exchange(hotRow_, row));
    redrawRow(row);
}

std::optional<int> RowView::rowByKey(int key, int from) const {
    // One line less than fits, so that a line stays in view as a guide: a page of 100 with rows of
    // 20 turns 4 lines.
    const int turn = std::max(page().height() / rowHeight_ - 1, 1) * across_;
    return tovan::rowByKey(key, from, rowCount(), turn, across_);
}

std::optional<int> rowByKey(int key, int from, int count, int page, int across) {
    const auto target = [&]() -> std::optional<int> {
        switch (key) {
            case VK_UP:
                // In the first line the row stays; clamping alone would send row 2 of 3 across to
                // row 0.
                return from < across ? from : from - across;
            case VK_DOWN:
                return from + across;
            case VK_LEFT:
                return across > 1 ? std::optional(from - 1) : std::nullopt;
            case VK_RIGHT:
                return across > 1 ? std::optional(from + 1) : std::nullopt;
            case VK_PRIOR:
                return from - page;
            case VK_NEXT:
                return from + page;
            case VK_HOME:
                return 0;
            case VK_END:
                return count - 1;
            default:
                return std::nullopt;
        }
    }();
    if (!target || count == 0) return std::nullopt;
    // Down from row 8 of 10 with 3 across aims at 11 and lands on 9. From -1 in one column, Up and
    // Down both give 0.
    return std::clamp(*target, 0, count - 1);
}

}  // namespace tovan
