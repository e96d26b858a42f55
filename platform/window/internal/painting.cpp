/*
 * Records which areas of windows are out of date, picks the window to paint next and works out
 * what can be seen of one. invalidate() and requestPaint() fill a window's `pending` and mark the
 * way to it from its thread and outer windows; nextToPaint() follows those marks down and clears
 * them where nothing is left. sendPaint() then sends WM_PAINT, and validate() empties the record.
 */
#include "platform/window/internal/painting.h"

#include "platform/window/internal/picture.h"
#include "platform/window/internal/window_frame.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

namespace tovan {

namespace {

/// Painting all around so many parts costs less than keeping them apart.
constexpr std::size_t kManyParts = 16;

bool isDrawn(const WindowData& window) {
    for (const WindowData* each = &window; each; each = each->parent) {
        if (!each->visible() || !each->redraw) return false;
    }
    return true;
}

// A requested paint counts even when the area is empty.
bool needsPaint(const WindowData& window) {
    return window.pending.requested || !window.pending.area.empty();
}

/// Leads nextToPaint() to the window.
void markPath(WindowData& window) {
    window.thread->paintPending = true;
    for (WindowData* outer = window.parent; outer; outer = outer->parent) {
        outer->pending.below = true;
        // The new paint may lie in a child above the one where the last search stopped, so the
        // search has to start at the top again.
        outer->children.searchFrom = nullptr;
    }
}

// The area counts from the window's own corner and is moved for each child. With the client area
// at (4, 20) and a child at (10, 10) in it, a corner at (50, 60) becomes (46, 40) in the client
// area and (36, 30) in the child. Children that the area does not touch end the recursion.
void add(WindowData& window, const RECT& area, bool erase, Spread spread) {
    const RECT part = area.intersected(window.bounds());
    if (part.empty()) return;
    PendingPaint& pending = window.pending;
    pending.area |= Region(part);
    if (pending.area.rects().size() > kManyParts) pending.area = Region(pending.area.bounds());
    pending.erase |= erase;
    markPath(window);
    const bool inside = spread == Spread::children ||
                        (spread == Spread::byStyle && !(window.style & WS_CLIPCHILDREN));
    if (!inside) return;
    // The window paints over its grandchildren too, whatever style their parents have.
    const RECT inClient = part.movedBy(POINT() - window.client.origin());
    // The window paints over all that is inside, whatever styles its children have.
    for (WindowData& child : window.children) {
        if (!child.visible() || !child.redraw) continue;
        add(child, inClient.movedBy(POINT() - child.place.origin()), erase, Spread::children);
    }
}

WindowData* firstToPaint(WindowData& window) {
    if (!window.visible() || !window.redraw) return nullptr;
    if (needsPaint(window)) return &window;
    if (!window.pending.below) return nullptr;
    WindowList& children = window.children;
    WindowData* child = children.searchFrom ? children.searchFrom : children.top();
    for (; child; child = child->below) {
        // The next search resumes at this child, which may still hold more to paint; those above
        // it had nothing. `below` is cleared only after the last child has been searched.
        children.searchFrom = child;
        if (WindowData* found = firstToPaint(*child)) return found;
    }
    children.searchFrom = nullptr;
    window.pending.below = false;
    return nullptr;
}

/// Adds what a window hides of those below it. `around` is the corner of the area that its place
/// counts from, in the picture.
void addCovered(const WindowData& window, POINT around, const RECT& part,
                std::vector<RECT>& covered) {
    const RECT place = window.place.movedBy(around);
    if (place.intersected(part).empty()) return;
    if (!window.visible() || window.exStyle & WS_EX_TRANSPARENT) return;
    if (!window.outline) {
        covered.push_back(place);
        return;
    }
    for (const RECT& rect : window.outline->rects()) {
        covered.push_back(rect.movedBy(place.origin()).intersected(place));
    }
}

}  // namespace

void invalidate(WindowData& window, const RECT& area, bool erase, Spread spread) {
    if (!area.empty() && isDrawn(window)) add(window, area, erase, spread);
}

// The place counts from the parent's client area. The parent's children are included whatever its
// style, since siblings may have been hidden there as well.
void uncover(const WindowData& window, const RECT& place) {
    if (!window.parent) return;
    invalidate(*window.parent, place.movedBy(window.parent->client.origin()), true,
               Spread::children);
}

void requestPaint(WindowData& window) {
    window.pending.requested = true;
    markPath(window);
}

// Leaves `pending.below` alone, so children still get their own paint. sendPaint() learns from
// `paintBegun` that the window has dealt with its area.
void validate(WindowData& window) {
    window.pending.area = {};
    window.pending.erase = window.pending.requested = false;
    window.paintBegun = true;
}

HWND nextToPaint(WindowThread& thread) {
    if (!thread.paintPending) return {};
    for (WindowData& window : thread.topLevels) {
        if (const WindowData* found = firstToPaint(window)) return found->handle;
    }
    thread.paintPending = false;
    return {};
}

void sendPaint(HWND window) {
    with(window, [](WindowData& data) {
        // Copied first, because validate() empties the area while WM_PAINT is handled and the
        // borders need it afterwards.
        const Region area = data.pending.area;
        data.paintBegun = false;
        SendMessage(data.handle, WM_PAINT);
        if (data.gone) return;
        // A window that paints nothing at all is not asked again and again.
        if (!data.paintBegun) validate(data);
        restoreBorders(data, area);
    });
}

void paintNow(WindowData& window, Spread spread) {
    const WindowPin pin(window);
    WindowData* outer = window.parent;
    // It would paint over this window later.
    if (outer && !(outer->style & WS_CLIPCHILDREN)) paintNow(*outer, Spread::window);
    // Painting the outer windows ran their handlers, which may have destroyed or hidden this one.
    if (window.gone || !isDrawn(window)) return;
    if (needsPaint(window)) sendPaint(window.handle);
    const bool inside = spread == Spread::children ||
                        (spread == Spread::byStyle && !(window.style & WS_CLIPCHILDREN));
    if (!inside || !window.pending.below) return;
    // Goes by handles and looks each one up anew, since painting one child may destroy another.
    for (const HWND child : handlesOf(window.children)) {
        if (WindowData* data = WindowThread::ownWindow(child)) paintNow(*data, Spread::children);
    }
}

// The result counts from the corner of the top-level window. On the way up, `corner` is that of
// the current window and `around` that of its parent's client area: for a child at (10, 10) in a
// client area at (4, 20) of the frame, they are (14, 30) and (4, 20), and then `corner` is (0, 0).
Region visiblePart(const WindowData& window, const RECT& area, bool leaveOutChildren) {
    if (!isDrawn(window)) return {};
    POINT corner = window.screenOrigin() - window.topLevel().place.origin();
    RECT part = area.intersected(window.bounds()).movedBy(corner);
    std::vector<RECT> covered;
    std::vector<Region> outlines;
    if (leaveOutChildren) {
        for (const WindowData& child : window.children) {
            addCovered(child, corner + window.client.origin(), part, covered);
        }
    }
    // The desktop sees to the outline of the frame.
    for (const WindowData* each = &window; each->parent; each = each->parent) {
        if (each->outline) outlines.push_back(each->outline->movedBy(corner));
        const POINT around = corner - each->place.origin();
        part = part.intersected(RECT::at(around, each->parent->client.size()));
        // Without this style the window may paint over siblings that lie above it.
        if (each->style & WS_CLIPSIBLINGS) {
            for (const WindowData* above = each->above; above; above = above->above) {
                addCovered(*above, around, part, covered);
            }
        }
        corner = around - each->parent->client.origin();
    }
    Region visible(part);
    for (const Region& outline : outlines) visible &= outline;
    if (!covered.empty()) visible -= Region(covered);
    return visible;
}

}  // namespace tovan
