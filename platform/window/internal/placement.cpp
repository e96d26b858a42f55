/*
 * Works out where windows and their client areas lie, and changes their place, order and frame.
 * SetWindowPos is the main path: it restacks, lets the window alter the new place, and leaves the
 * rest to setPlace, which stores the place, derives the client area, repaints, informs the desktop
 * and sends the messages. A window's place is in the coordinates of its parent or the screen, its
 * client area in those of its own corner. Messages run the window's own code, which may end the
 * window, so its state has to be looked at again after them.
 */
#include "platform/window/internal/placement.h"

#include "platform/window/internal/activation.h"
#include "platform/window/internal/painting.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_arguments.h"
#include "platform/window/message_loop.h"
#include "platform/window/metrics.h"
#include "platform/window/window.h"

namespace tovan {

namespace {

LONG borderWidthOf(const WindowData& window) {
    // The desktop draws the frames of windows with a title bar.
    const bool captioned = !window.parent && (window.style & WS_CAPTION) == WS_CAPTION;
    // WS_CAPTION consists of two bits, one of them WS_BORDER, so only a comparison with the whole
    // value tells a title bar from a plain border.
    if (captioned) return 0;
    LONG border = window.style & WS_BORDER ? 1 : 0;
    if (window.exStyle & WS_EX_CLIENTEDGE) border += GetSystemMetrics(SM_CXEDGE);
    if (window.exStyle & WS_EX_STATICEDGE) border += 1;
    return border;
}

/// What a changed place leaves to paint, inside the window and where it was.
void repaintMoved(WindowData& window, const RECT& from) {
    const RECT& to = window.place;
    const bool moved = from.origin() != to.origin();
    // Only a place that no longer covers all of the old one uncovers something. From {0, 0, 100,
    // 50} to {20, 0, 120, 50} the common part is smaller than the old place; after growing to {0,
    // 0, 120, 50} it equals it.
    if (window.parent && to.intersected(from) != from) uncover(window, from);
    const bool wide = from.width() != to.width() && window.kind->style & CS_HREDRAW;
    const bool high = from.height() != to.height() && window.kind->style & CS_VREDRAW;
    const bool framed = window.client != window.bounds();
    const RECT all = window.bounds();
    // A child paints in the picture of its top-level window, so its pixels do not move along with
    // it. With a frame, the old edge would be left standing inside the grown window.
    if ((window.parent && moved) || wide || high || framed) {
        invalidate(window, all, true, Spread::children);
        return;
    }
    // The rest stays as it was painted.
    invalidate(window, {from.width(), 0, all.right, all.bottom}, true, Spread::children);
    // Growing from 100 by 50 to 120 by 60 gives {100, 0, 120, 60} for the right strip and {0, 50,
    // 120, 60} for this one.
    invalidate(window, {0, from.height(), all.right, all.bottom}, true, Spread::children);
}

/// Repaints where the window meets siblings, once the order has changed.
void repaintOverlaps(WindowData& window) {
    if (!window.parent || !window.shown()) return;
    for (WindowData& sibling : window.parent->children) {
        const RECT common = sibling.place.intersected(window.place);
        if (&sibling == &window || !sibling.visible() || common.empty()) continue;
        // The common part is in the parent's coordinates, and each window needs it in its own. For
        // places {10, 10, 60, 60} and {40, 0, 90, 30} it is {40, 10, 60, 30}, which makes {30, 0,
        // 50, 20} in the first and {0, 10, 20, 30} in the second.
        for (WindowData* each : {&sibling, &window}) {
            invalidate(*each, common.movedBy(POINT{} - each->place.origin()), true,
                       Spread::children);
        }
    }
}

void restackChild(WindowData& window, HWND after) {
    WindowList& siblings = window.parent->children;
    // Null stands for no window above, which is the top of the order.
    WindowData* above = nullptr;
    if (after == HWND_BOTTOM) {
        above = siblings.bottom();
    } else if (after && after != HWND_TOPMOST && after != HWND_NOTOPMOST) {
        above = WindowThread::ownWindow(after);
        // Order exists only among the children of one parent, so any other window leaves
        // everything as it is.
        if (!above || above->parent != window.parent) return;
    }
    // The first case is the lowest window sent to the bottom, or a window put below itself; the
    // second is one that already stands there.
    if (above == &window || window.above == above) return;
    siblings.remove(window);
    siblings.insert(window, above);
    repaintOverlaps(window);
}

void restack(WindowData& window, HWND after) {
    if (window.parent) return restackChild(window, after);
    if (after == HWND_TOPMOST) window.exStyle |= WS_EX_TOPMOST;
    if (after == HWND_NOTOPMOST) window.exStyle &= ~WS_EX_TOPMOST;
    // Has to come before raise(), which sorts by the topmost state that is noted here.
    tellDesktop(window);
    if (after != HWND_BOTTOM) TopLevels::all().raise(window.handle);
}

}  // namespace

RECT clientArea(const WindowData& window) {
    const LONG border = borderWidthOf(window);
    RECT area = window.bounds().grownBy(-border, -border);
    if (window.style & WS_VSCROLL) area.right -= GetSystemMetrics(SM_CXVSCROLL);
    if (window.style & WS_HSCROLL) area.bottom -= GetSystemMetrics(SM_CYHSCROLL);
    // A window too small for its frame gets an empty client area, not a negative one. At a width
    // of 10, with a border of 1 and a bar of 17, the right edge would be 9 - 17 = -8 and becomes
    // 1.
    area.right = std::max(area.right, area.left);
    area.bottom = std::max(area.bottom, area.top);
    return area;
}

RECT scrollBarArea(const WindowData& window, ScrollSide side) {
    const RECT& client = window.client;
    if (side == SB_HORZ)
        return {client.left, client.bottom, client.right, window.place.height() - client.top};
    // client.left is the width of the border, which is the same on the far side. With a width of
    // 200, a border of 1 and a bar of 17, the bar goes from 182 to 199.
    return {client.right, client.top, window.place.width() - client.left, client.bottom};
}

void sendSize(const WindowData& window) {
    const SizeKind extent = extentOf(window);
    // A minimised window is told a size of zero, whatever its client area is.
    const SIZE size = extent == SizeKind::minimized ? SIZE() : window.client.size();
    SendMessage(window.handle, WM_SIZE, static_cast<WPARAM>(extent), toParam(size));
}

void sendMove(const WindowData& window) {
    SendMessage(window.handle, WM_MOVE, 0, toParam(window.place.origin() + window.client.origin()));
}

void setPlace(WindowData& window, const RECT& place, bool redraw) {
    const RECT before = window.place;
    // Taken along with the outer position, since WM_MOVE and WM_SIZE are about the client area and
    // not the window's corner.
    const RECT clientBefore = window.client.movedBy(before.origin());
    if (before == place) return;
    window.place = place;
    window.client = clientArea(window);
    if (redraw && window.visible()) repaintMoved(window, before);
    tellDesktop(window);
    const RECT client = window.client.movedBy(place.origin());
    if (client.origin() != clientBefore.origin()) sendMove(window);
    if (client.size() != clientBefore.size()) sendSize(window);
}

void updateFrame(WindowData& window) {
    const RECT before = window.client;
    window.client = clientArea(window);
    // If setPlace has just worked out the client area from the same styles, nothing differs here
    // and WM_SIZE is not sent twice.
    if (window.client == before) return;
    invalidate(window, window.bounds(), true, Spread::children);
    if (window.client.size() != before.size()) sendSize(window);
}

bool SetWindowPos(HWND window, HWND after, const RECT& place, UINT flags) {
    return with(window, [&](WindowData& data) {
        if (!(flags & SWP_NOZORDER)) restack(data, after);
        const POINT origin = flags & SWP_NOMOVE ? data.place.origin() : place.origin();
        SIZE size = flags & SWP_NOSIZE ? data.place.size() : place.size();
        // Negative sizes become zero before the window gets to see them.
        size = {std::max(size.cx, 0), std::max(size.cy, 0)};
        WINDOWPOS next{RECT::at(origin, size), flags};
        SendMessage(window, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&next));
        // The handler may have changed next.place, which is what counts from here on, or ended the
        // window.
        if (data.gone) return true;
        // Counted before setPlace, because that passes the number on to the desktop.
        if (next.place != data.place) ++data.placings;
        setPlace(data, next.place, !(flags & SWP_NOREDRAW));
        if (data.gone) return true;
        // Needed even if the place is the same: setPlace then returns early and does not look at
        // changed styles.
        if (flags & SWP_FRAMECHANGED) updateFrame(data);
        if (flags & SWP_SHOWWINDOW) setVisible(data, true);
        if (flags & SWP_HIDEWINDOW) setVisible(data, false);
        // Asked only after showing and hiding, so a window that this very call shows is activated
        // and one that it hides is not.
        const bool activates = !data.parent && data.visible() && !(flags & SWP_NOACTIVATE);
        if (activates) activate(data.handle, WA_ACTIVE);
        return true;
    });
}

bool MoveWindow(HWND window, const RECT& place, bool repaint) {
    return SetWindowPos(window, {}, place,
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

void DeferredPositions::place(HWND window, HWND after, const RECT& place, UINT flags) {
    placements_.push_back({window, after, place, flags});
}

// The list is emptied before the first window is placed, so placements that a message handler adds
// meanwhile wait for the next call.
void DeferredPositions::apply() {
    // Painting waits for the message loop, so all of them are repainted together.
    for (const Placement& each : std::exchange(placements_, {})) {
        SetWindowPos(each.window, each.after, each.place, each.flags);
    }
}

RECT GetClientRect(HWND window) {
    return with(window, [](WindowData& data) { return RECT::at({}, data.client.size()); });
}

RECT GetWindowRect(HWND window) {
    return with(window,
                [](WindowData& data) { return RECT::at(data.screenOrigin(), data.place.size()); });
}

RECT GetPlace(HWND window) {
    return with(window, [](WindowData& data) { return data.place; });
}

POINT ScreenToClient(HWND window, POINT screen) {
    return MapWindowPoint({}, window, screen);
}

POINT ClientToScreen(HWND window, POINT client) {
    return MapWindowPoint(window, {}, client);
}

POINT MapWindowPoint(HWND from, HWND to, POINT point) {
    const auto originOf = [](HWND window) {
        if (!window) return POINT();
        return with(window, [](WindowData& data) { return data.clientOrigin(); });
    };
    // Goes by way of the screen, whose own origin is zero. With client areas at (100, 80) and
    // (130, 90), the point (5, 5) of the first is (-25, -5) in the second.
    return point + originOf(from) - originOf(to);
}

RECT MapWindowRect(HWND from, HWND to, const RECT& rect) {
    return RECT::at(MapWindowPoint(from, to, rect.origin()), rect.size());
}

void SetWindowRgn(HWND window, const std::optional<Region>& outline, bool redraw) {
    with(window, [&](WindowData& data) {
        // A smaller outline lets what lies behind the window show again, so the whole place is
        // painted anew.
        if (redraw && data.visible()) uncover(data, data.place);
        data.outline = outline;
        if (redraw) invalidate(data, data.bounds(), true, Spread::children);
        tellDesktop(data);
    });
}

void tellDesktop(const WindowData& window) {
    // TopLevels::update() adds windows that it does not know, so a window that is gone must not
    // get there again.
    if (window.parent || window.gone) return;
    TopLevel how;
    how.place = window.place;
    how.extent = extentOf(window);
    how.placings = window.placings;
    how.visible = window.visible();
    how.enabled = window.enabled();
    how.topmost = window.exStyle & WS_EX_TOPMOST;
    how.captioned = (window.style & WS_CAPTION) == WS_CAPTION;
    how.resizable = window.style & WS_THICKFRAME;
    how.auxiliary = window.exStyle & WS_EX_TOOLWINDOW || window.owner;
    how.passive = window.exStyle & WS_EX_NOACTIVATE;
    how.untouchable = window.exStyle & WS_EX_TRANSPARENT;
    // Without WS_EX_LAYERED the stored alpha has no effect, and the window is fully opaque.
    how.alpha = window.exStyle & WS_EX_LAYERED ? window.alpha : 255;
    how.fade = window.fade;
    how.outline = window.outline;
    how.owner = window.owner;
    how.title = window.text;
    how.icon = window.bigIcon ? window.bigIcon : window.kind->icon;
    TopLevels::all().update(window.handle, std::move(how));
}

}  // namespace tovan
