/*
 * Paints backgrounds and scroll bars, and prints whole windows into a DC that the sender provides.
 * print() draws the bars, lets printContents() send the messages for the contents, and draws the
 * border last. Children get WM_PRINT themselves, so a tree prints by recursion for as long as they
 * leave that message to print(). All levels share one DC; each saves its origin and clipping and
 * restores them on the way out.
 */
#include "platform/window/internal/default_answers.h"
#include "platform/window/internal/painting.h"
#include "platform/window/internal/placement.h"
#include "platform/window/internal/window_frame.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"
#include "platform/window/paint.h"

/// How windows look when their program paints nothing.
namespace tovan {

void paintScrollBars(const WindowData& window, DC& dc) {
    const RECT& inner = window.client;
    // Takes the border to be equally wide on opposite sides: a client area that starts at 2, 2 in
    // a window of 200 by 100 leaves 2, 2 to 198, 98 for itself and the bars. With a single bar,
    // the rectangle filled at the end has no width or no height.
    const RECT around = window.bounds().grownBy(-inner.left, -inner.top);
    for (const ScrollSide side : {SB_HORZ, SB_VERT}) {
        const RECT area = scrollBarArea(window, side);
        const auto& bar = window.scrollBars[side];
        // A side that has room for a bar but no state of its own yet is painted as a new
        // ScrollBar.
        if (!area.empty()) (bar ? *bar : ScrollBar(side)).paint(dc, area);
    }
    // Where both bars would meet.
    dc.FillRect({inner.right, inner.bottom, around.right, around.bottom},
                GetSysColor(SysColor::scrollBar));
}

namespace defaults {

LRESULT erase(HWND window, DC& dc) {
    const Brush background = with(window, [](WindowData& data) { return data.kind->background; });
    // False tells the sender that the background has not been erased.
    if (!background) return false;
    dc.FillRect(GetClientRect(window), background);
    return true;
}

LRESULT paint(HWND window, DC* dc) {
    // The object is there only for its constructor and destructor, which stand for BeginPaint()
    // and EndPaint(). A DC that came with the message belongs to the sender, and there is nothing
    // to do with it.
    if (!dc) PaintDC erased(window);
    return 0;
}

LRESULT paintBorders(HWND window) {
    with(window, [](WindowData& data) {
        WindowDC dc(data.handle);
        paintScrollBars(data, dc);
    });
    return 0;
}

namespace {

void printContents(HWND window, DC& dc, LPARAM parts) {
    // Restored on return, so that print() can paint the border in window coordinates again.
    const auto whole = dc.save();
    const std::vector<HWND> children = with(window, [&](WindowData& data) {
        // The origin moves first, as the clipping below is given from the corner of the client
        // area.
        dc.OffsetOrigin(data.client.origin());
        dc.IntersectClipRect(RECT::at({}, data.client.size()));
        return handlesOf(data.children);
    });
    const WPARAM surface = dc.handle().wparam();
    if (parts & PRF_ERASEBKGND) SendMessage(window, WM_ERASEBKGND, surface);
    if (parts & PRF_CLIENT) SendMessage(window, WM_PRINTCLIENT, surface, parts);
    if (!(parts & (PRF_CHILDREN | PRF_OWNED))) return;
    // From the lowest up, as they cover each other.
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        if (!(GetWindowStyle(*child) & WS_VISIBLE)) continue;
        // Without this the offsets would add up: after a child at 10, 0 the next one, at 50, 0,
        // would be printed at 60, 0.
        const auto saved = dc.save();
        dc.OffsetOrigin(GetPlace(*child).origin());
        SendMessage(*child, WM_PRINT, surface, parts);
    }
}

}  // namespace

LRESULT print(HWND window, DC& dc, LPARAM parts) {
    if (parts & PRF_CHECKVISIBLE && !IsWindowVisible(window)) return 0;
    const auto saved = dc.save();
    with(window, [&](WindowData& data) {
        dc.IntersectClipRect(data.bounds());
        if (data.outline) dc.IntersectClipRegion(*data.outline);
        if (parts & PRF_NONCLIENT) paintScrollBars(data, dc);
    });
    printContents(window, dc, parts);
    // After the contents, so that nothing printed there covers the border.
    if (parts & PRF_NONCLIENT) with(window, [&](WindowData& data) { paintBorder(data, dc); });
    return 0;
}

LRESULT printClient(HWND window, DC& dc, LPARAM) {
    // WM_PAINT with a DC lets the program's own painting draw into it. If the program has none,
    // the message ends in paint(), which then draws nothing.
    return SendMessage(window, WM_PAINT, dc.handle().wparam());
}

LRESULT setRedraw(HWND window, bool redraw) {
    with(window, [&](WindowData& data) {
        // Only the change from off to on repaints. What has changed in between is not known here,
        // so the whole window is redrawn with its children.
        if (std::exchange(data.redraw, redraw) || !redraw) return;
        invalidate(data, data.bounds(), true, Spread::children);
    });
    return 0;
}

namespace {

LRESULT color(DC& dc, SysColor text, SysColor ground, const Brush& brush) {
    dc.SetTextColor(GetSysColor(text));
    dc.SetBkColor(GetSysColor(ground));
    // The message can return only a number, so the sender gets the brush as a handle.
    return brush.handle().lparam();
}

}  // namespace

LRESULT colorField(HWND, DC& dc, HWND) {
    // Static, as the handle that is returned must outlive this call.
    static const Brush brush(SysColor::window);
    return color(dc, SysColor::windowText, SysColor::window, brush);
}

LRESULT colorFace(HWND window, DC& dc, HWND control) {
    static const Brush face(SysColor::buttonFace);
    // Labels and buttons stand on the ground of the window around them. What has a border is a
    // field that cannot be written in now.
    const bool isField = GetWindowStyle(control) & WS_BORDER;
    const Brush own = with(window, [](WindowData& data) { return data.kind->background; });
    // A ground that fills nothing would leave old text showing through, so the button face takes
    // its place.
    return color(dc, SysColor::buttonText, SysColor::buttonFace,
                 isField || own.fillsNothing() ? face : own);
}

}  // namespace defaults

}  // namespace tovan
