#include "platform/window/scroll_bar.h"

#include <algorithm>

#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/mouse_hold.h"
#include "platform/window/painting.h"
#include "platform/window/window_thread.h"

namespace tovan {

namespace {

constexpr LONG kShortestThumb = 24;
constexpr DWORD kFirstRepeat = 400;
constexpr DWORD kRepeat = 50;

/// The bar within its window, in the window's coordinates.
RECT barOf(const WindowData& window) {
    return {window.client.right, window.client.top, window.place.width() - window.client.left,
            window.client.bottom};
}

ScrollBar& scrollBarOf(WindowData& window) {
    if (!window.scrollBar) window.scrollBar = std::make_unique<ScrollBar>();
    return *window.scrollBar;
}

void redrawBar(WindowData& window) {
    if (window.style & WS_VSCROLL) invalidate(window, barOf(window), false, Spread::window);
}

void setHeld(HWND window, bool held) {
    with(window, [&](WindowData& data) {
        scrollBarOf(data).held = held;
        redrawBar(data);
    });
}

void scroll(HWND window, ScrollCode code, int pos = 0) {
    SendMessage(window, WM_VSCROLL, MAKELONG(static_cast<WORD>(code), static_cast<WORD>(pos)));
}

void dragThumb(HWND window, const RECT& bar, LONG grabbedAt) {
    const auto posAt = [&](POINT mouse) {
        return with(window, [&](WindowData& data) {
            SCROLLINFO& info = scrollBarOf(data).info;
            const LONG top = mouse.y - data.screenOrigin().y - grabbedAt;
            return info.trackPos = scrollBarOf(data).posAt(bar, top);
        });
    };
    setHeld(window, true);
    const bool released = holdMouse(window, [&](const MSG& message) {
        if (message.message != WM_MOUSEMOVE) return false;
        scroll(window, SB_THUMBTRACK, posAt(message.point));
        return true;
    });
    setHeld(window, false);
    if (released) scroll(window, SB_THUMBPOSITION, posAt(GetMessagePos()));
}

/// Turns pages towards the mouse as long as it is held.
void turnPages(HWND window, const RECT& bar) {
    const auto turn = [&] {
        const int towards = with(window, [&](WindowData& data) {
            const RECT thumb = scrollBarOf(data).thumb(bar);
            const LONG y = GetCursorPos().y - data.screenOrigin().y;
            return y < thumb.top ? -1 : y >= thumb.bottom ? 1 : 0;
        });
        if (towards) scroll(window, towards < 0 ? SB_PAGEUP : SB_PAGEDOWN);
    };
    turn();
    const WPARAM timer = SetTimer({}, 0, kFirstRepeat);
    holdMouse(window, [&](const MSG& message) {
        if (message.message != WM_TIMER || message.window || message.wparam != timer) return false;
        SetTimer({}, timer, kRepeat);
        turn();
        return true;
    });
    KillTimer({}, timer);
}

}  // namespace

int SCROLLINFO::lastPos() const {
    return std::max(min, max - std::max(page - 1, 0));
}

RECT ScrollBar::thumb(const RECT& bar) const {
    const std::int64_t whole = std::int64_t(info.max) - info.min + 1;
    if (info.page >= whole || info.lastPos() == info.min || bar.height() <= kShortestThumb)
        return {};
    const auto length = std::max<LONG>(
        kShortestThumb, static_cast<LONG>(bar.height() * std::int64_t(info.page) / whole));
    const std::int64_t way = bar.height() - length;
    const int pos = held ? info.trackPos : info.pos;
    const auto offset =
        static_cast<LONG>(way * (pos - info.min) / (std::int64_t(info.lastPos()) - info.min));
    return {bar.left, bar.top + offset, bar.right, bar.top + offset + length};
}

int ScrollBar::posAt(const RECT& bar, LONG top) const {
    const LONG way = bar.height() - thumb(bar).height();
    if (way <= 0) return info.min;
    const std::int64_t span = std::int64_t(info.lastPos()) - info.min;
    const std::int64_t offset = std::clamp<LONG>(top - bar.top, 0, way);
    return static_cast<int>(info.min + (offset * span + way / 2) / way);
}

void ScrollBar::paint(DC& dc, const RECT& bar) const {
    const auto saved = dc.save();
    dc.FillRect(bar, GetSysColor(SysColor::scrollBar));
    const RECT place = thumb(bar);
    if (place.empty()) return;
    const SysColor look = held  ? SysColor::darkShadow3d
                          : hot ? SysColor::grayText
                                : SysColor::buttonShadow;
    const RECT pill = place.grownBy(-3, -2);
    dc.SelectPen({0, 0});
    dc.SelectBrush(Brush(look));
    dc.RoundRect(pill, {pill.width(), pill.width()});
}

SCROLLINFO GetScrollInfo(HWND window) {
    return with(window, [](WindowData& data) { return scrollBarOf(data).info; });
}

void SetScrollInfo(HWND window, const SCROLLINFO& info, bool redraw) {
    with(window, [&](WindowData& data) {
        SCROLLINFO& own = scrollBarOf(data).info;
        const SCROLLINFO before = std::exchange(own, info);
        own.trackPos = before.trackPos;
        own.pos = std::clamp(own.pos, own.min, own.lastPos());
        if (redraw && own != before) redrawBar(data);
    });
}

int GetScrollPos(HWND window) {
    return GetScrollInfo(window).pos;
}

void SetScrollPos(HWND window, int pos, bool redraw) {
    SCROLLINFO info = GetScrollInfo(window);
    info.pos = pos;
    SetScrollInfo(window, info, redraw);
}

void trackScrollBar(HWND window, POINT screen) {
    const auto [bar, thumb, pressed] = with(window, [&](WindowData& data) {
        const RECT bar = barOf(data);
        return std::tuple(bar, scrollBarOf(data).thumb(bar), screen - data.screenOrigin());
    });
    if (thumb.empty()) return;
    if (thumb.contains(pressed)) {
        dragThumb(window, bar, pressed.y - thumb.top);
    } else {
        turnPages(window, bar);
    }
    scroll(window, SB_ENDSCROLL);
}

}  // namespace tovan
