/*
 * Keeps, draws and drives the scroll bars at a window's edges. A press goes to trackScrollBar,
 * which drags the thumb or turns pages while the mouse is held, and sends the window a message for
 * each step. The position changes only through SetScrollInfo; while the bar is held, the thumb is
 * drawn at `trackPos` instead. Messages are sent after `with` has returned, and the bar is looked
 * up again each time, because the window's procedure may have changed it.
 */
#include "platform/window/scroll_bar.h"

#include <algorithm>

#include "platform/window/input.h"
#include "platform/window/internal/mouse_hold.h"
#include "platform/window/internal/painting.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"

namespace tovan {

namespace {

constexpr LONG kShortestThumb = 24;
constexpr DWORD kFirstRepeat = 400;
constexpr DWORD kRepeat = 50;

/// One of the bars of a window, from where the user holds it.
struct Grip {
    HWND window;
    ScrollSide side;
    /// In the window's coordinates.
    RECT area;

    LONG along(POINT point) const { return side == SB_HORZ ? point.x : point.y; }
    LONG begin(const RECT& rect) const { return along(rect.origin()); }
    LONG end(const RECT& rect) const { return along({rect.right, rect.bottom}); }
};

ScrollBar& scrollBarOf(WindowData& window, ScrollSide side) {
    auto& bar = window.scrollBars[side];
    if (!bar) bar = std::make_unique<ScrollBar>(side);
    return *bar;
}

void redrawBar(WindowData& window, ScrollSide side) {
    invalidate(window, scrollBarArea(window, side), false, Spread::window);
}

void setHeld(const Grip& grip, bool held) {
    with(grip.window, [&](WindowData& data) {
        ScrollBar& bar = scrollBarOf(data, grip.side);
        bar.held = held;
        // Taking hold must not move the thumb, so `trackPos` starts where `pos` is. Letting go
        // resets it too, which is why dragThumb works it out once more before SB_THUMBPOSITION.
        bar.info.trackPos = bar.info.pos;
        redrawBar(data, grip.side);
    });
}

void setHot(HWND window, int part, bool hot) {
    if (part != HTVSCROLL && part != HTHSCROLL) return;
    const ScrollSide side = part == HTVSCROLL ? SB_VERT : SB_HORZ;
    with(window, [&](WindowData& data) {
        scrollBarOf(data, side).hot = hot;
        redrawBar(data, side);
    });
}

void scroll(const Grip& grip, ScrollCode code, int pos = 0) {
    // The message carries only the low 16 bits of the position: 70000 arrives as 4464. wantedPos()
    // reads `trackPos` instead, which has them all.
    SendMessage(grip.window, grip.side == SB_HORZ ? WM_HSCROLL : WM_VSCROLL,
                MAKELONG(static_cast<WORD>(code), static_cast<WORD>(pos)));
}

void dragThumb(const Grip& grip, LONG grabbedAt) {
    const auto posAt = [&](POINT mouse) {
        return with(grip.window, [&](WindowData& data) {
            ScrollBar& bar = scrollBarOf(data, grip.side);
            // Keeps the thumb at the same distance from the mouse. Pressed at 50 on a thumb that
            // begins at 40, `grabbedAt` is 10, so a mouse at 70 puts the beginning at 60.
            const LONG begin = grip.along(mouse - data.screenOrigin()) - grabbedAt;
            return bar.info.trackPos = bar.posAt(grip.area, begin);
        });
    };
    setHeld(grip, true);
    const bool released = holdMouse(grip.window, [&](const MSG& message) {
        if (message.message != WM_MOUSEMOVE) return false;
        scroll(grip, SB_THUMBTRACK, posAt(message.point));
        return true;
    });
    setHeld(grip, false);
    if (released) scroll(grip, SB_THUMBPOSITION, posAt(GetMessagePos()));
}

/// Turns pages towards the mouse as long as it is held.
void turnPages(const Grip& grip) {
    const auto turn = [&] {
        const int towards = with(grip.window, [&](WindowData& data) {
            const RECT thumb = scrollBarOf(data, grip.side).thumb(grip.area);
            const LONG at = grip.along(GetCursorPos() - data.screenOrigin());
            // 0 over the thumb itself, so the turning pauses once a page has brought the thumb
            // under the mouse.
            return at < grip.begin(thumb) ? -1 : at >= grip.end(thumb) ? 1 : 0;
        });
        if (towards) scroll(grip, towards < 0 ? SB_PAGEUP : SB_PAGEDOWN);
    };
    turn();
    const WPARAM timer = SetTimer({}, 0, kFirstRepeat);
    holdMouse(grip.window, [&](const MSG& message) {
        if (message.message != WM_TIMER || message.window || message.wparam != timer) return false;
        // The same timer with a shorter interval: 400 ms before the first repeat, 50 ms between
        // later ones.
        SetTimer({}, timer, kRepeat);
        turn();
        return true;
    });
    KillTimer({}, timer);
}

}  // namespace

int SCROLLINFO::lastPos() const {
    // With 0 to 99 and a page of 10 this is 99 - 9 = 90. A page of 0 counts as 1, and a page
    // larger than the range gives `min`.
    return std::max(min, max - std::max(page - 1, 0));
}

int SCROLLINFO::wantedPos(int code, int line) const {
    // A page of 10 with lines of 1 turns by 9, so one line stays in view. A page shorter than two
    // lines still turns by a whole line.
    const int turn = std::max(page - line, line);
    const auto wanted = [&]() -> int {
        switch (code) {
            case SB_LINEUP:
                return pos - line;
            case SB_LINEDOWN:
                return pos + line;
            case SB_PAGEUP:
                return pos - turn;
            case SB_PAGEDOWN:
                return pos + turn;
            case SB_THUMBPOSITION:
            case SB_THUMBTRACK:
                return trackPos;
            case SB_TOP:
                return min;
            case SB_BOTTOM:
                return max;
            default:
                return pos;
        }
    };
    return std::clamp(wanted(), min, lastPos());
}

// The length is the page's share of the bar, the offset the position's share of the way that is
// left. On a bar of 200 with 0 to 99, a page of 20 and `pos` 40, the length is 200 * 20 / 100 =
// 40, the way 160 and the offset 160 * 40 / 80 = 80.
RECT ScrollBar::thumb(const RECT& bar) const {
    const LONG room = side_ == SB_HORZ ? bar.width() : bar.height();
    const std::int64_t whole = std::int64_t(info.max) - info.min + 1;
    if (info.page >= whole || info.lastPos() == info.min || room <= kShortestThumb) return {};
    const auto length =
        std::max<LONG>(kShortestThumb, static_cast<LONG>(room * std::int64_t(info.page) / whole));
    const std::int64_t way = room - length;
    const int pos = held ? info.trackPos : info.pos;
    const auto offset =
        static_cast<LONG>(way * (pos - info.min) / (std::int64_t(info.lastPos()) - info.min));
    if (side_ == SB_HORZ)
        return {bar.left + offset, bar.top, bar.left + offset + length, bar.bottom};
    return {bar.left, bar.top + offset, bar.right, bar.top + offset + length};
}

// Undoes thumb(): with the numbers there, a beginning 80 into the bar gives position 40. Half a
// step rounds up, so 81 gives (81 * 80 + 80) / 160 = 41.
int ScrollBar::posAt(const RECT& bar, LONG begin) const {
    const RECT place = thumb(bar);
    const LONG way = side_ == SB_HORZ ? bar.width() - place.width() : bar.height() - place.height();
    if (way <= 0) return info.min;
    const std::int64_t span = std::int64_t(info.lastPos()) - info.min;
    const LONG first = side_ == SB_HORZ ? bar.left : bar.top;
    const std::int64_t offset = std::clamp<LONG>(begin - first, 0, way);
    return static_cast<int>(info.min + (offset * span + way / 2) / way);
}

void ScrollBar::paint(DC& dc, const RECT& bar) const {
    const auto saved = dc.save();
    dc.FillRect(bar, GetSysColor(SysColor::scrollBar));
    const RECT place = thumb(bar);
    if (place.empty()) return;
    const SysColor look = hot || held ? SysColor::grayText : SysColor::darkShadow3d;
    const RECT pill = side_ == SB_HORZ ? place.grownBy(-2, -3) : place.grownBy(-3, -2);
    // Corners as wide as the pill is thick make its ends half circles.
    const LONG thickness = std::min(pill.width(), pill.height());
    dc.SelectPen({0, 0});
    dc.SelectBrush(Brush(look));
    dc.RoundRect(pill, {thickness, thickness});
}

SCROLLINFO GetScrollInfo(HWND window, ScrollSide side) {
    return with(window, [side](WindowData& data) { return scrollBarOf(data, side).info; });
}

void SetScrollInfo(HWND window, const SCROLLINFO& info, bool redraw, ScrollSide side) {
    with(window, [&](WindowData& data) {
        SCROLLINFO& own = scrollBarOf(data, side).info;
        const SCROLLINFO before = std::exchange(own, info);
        // Otherwise a window that answers SB_THUMBTRACK would overwrite the place where the user
        // holds the thumb.
        own.trackPos = before.trackPos;
        own.pos = std::clamp(own.pos, own.min, own.lastPos());
        if (redraw && own != before) redrawBar(data, side);
    });
}

int GetScrollPos(HWND window, ScrollSide side) {
    return GetScrollInfo(window, side).pos;
}

void SetScrollPos(HWND window, int pos, bool redraw, ScrollSide side) {
    SCROLLINFO info = GetScrollInfo(window, side);
    info.pos = pos;
    SetScrollInfo(window, info, redraw, side);
}

void showHotScrollBar(InputState& input, HWND window, int part) {
    if (input.hotWindow == window && input.hotPart == part) return;
    setHot(std::exchange(input.hotWindow, window), std::exchange(input.hotPart, part), false);
    setHot(window, part, true);
}

void trackScrollBar(HWND window, ScrollSide side, POINT screen) {
    const auto [grip, thumb, pressed] = with(window, [&](WindowData& data) {
        const RECT area = scrollBarArea(data, side);
        return std::tuple(Grip{window, side, area}, scrollBarOf(data, side).thumb(area),
                          screen - data.screenOrigin());
    });
    if (thumb.empty()) return;
    if (thumb.contains(pressed)) {
        dragThumb(grip, grip.along(pressed) - grip.begin(thumb));
    } else {
        turnPages(grip);
    }
    // Ends dragging and page turning alike, also when the drag brought no SB_THUMBPOSITION.
    scroll(grip, SB_ENDSCROLL);
}

}  // namespace tovan
