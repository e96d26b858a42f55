/*
 * All DCs of windows paint into the one picture of their top-level window, clipped to what can be
 * seen of the window. Building a surface finds that picture, the place of the DC's origin in it
 * and the visible region; the DC's destructor then reports the area as changed. PaintDC also takes
 * over the window's pending area, which RedrawWindow() fills, reduces or has painted at once.
 * Pending areas are kept in window coordinates, visible regions in those of the picture, and
 * callers use client coordinates, hence the many shifts.
 */
#include "platform/window/paint.h"

#include "platform/window/internal/painting.h"
#include "platform/window/internal/picture.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

namespace tovan {

/// Where a window paints, and what of it can be seen.
struct WindowSurface {
    HWND frame;
    Bitmap picture;
    /// Of the DC's (0, 0) in the picture.
    POINT origin;
    Region visible;
};

namespace {

/// For an area of the window, whose corner becomes (0, 0).
WindowSurface surfaceFor(WindowData& window, const RECT& area, bool leaveOutChildren) {
    WindowData& frame = window.topLevel();
    // When nothing can be seen, the surface gets an empty bitmap and the frame is not asked for
    // its picture.
    const Region visible = visiblePart(window, area, leaveOutChildren);
    // For a frame at (100, 100), a child at (130, 150) on the screen and a client area that starts
    // at (2, 2) in it, the origin is (32, 52).
    return {frame.handle, visible.empty() ? Bitmap() : pictureOf(frame),
            window.screenOrigin() - frame.place.origin() + area.origin(), visible};
}

WindowSurface clientSurface(HWND window) {
    return with(window, [](WindowData& data) {
        return surfaceFor(data, data.client, data.style & WS_CLIPCHILDREN);
    });
}

WindowSurface wholeSurface(HWND window) {
    return with(window, [](WindowData& data) { return surfaceFor(data, data.bounds(), false); });
}

// RDW_ALLCHILDREN wins if both flags are given; with neither, the window's style decides.
Spread spreadOf(UINT flags) {
    if (flags & RDW_ALLCHILDREN) return Spread::children;
    return flags & RDW_NOCHILDREN ? Spread::window : Spread::byStyle;
}

}  // namespace

ScreenDC::ScreenDC(const WindowSurface& surface)
    : DC(surface.picture, surface.origin, surface.visible),
      frame_(surface.frame),
      area_(surface.visible.bounds()) {}

// Reports the bounds of all that was visible, however little was painted.
ScreenDC::~ScreenDC() {
    with(frame_, [this](WindowData& frame) { pictureChanged(frame, area_); });
}

// Carries the results of begin() to the second constructor, because the base class needs the
// surface before any member of PaintDC exists.
struct PaintDC::Begun {
    WindowSurface surface;
    RECT updateRect;
    bool erase = false;
};

PaintDC::Begun PaintDC::begin(HWND window) {
    return with(window, [](WindowData& data) {
        const Region area = data.pending.area;
        const bool erase = data.pending.erase;
        // The request is copied and then cleared before any message goes out, so what becomes
        // invalid during the painting stays pending for another round.
        validate(data);
        const RECT bounds = area.bounds();
        if (bounds.intersected(data.client) != bounds) SendMessage(data.handle, WM_NCPAINT, 1);

        Begun begun{clientSurface(data.handle), bounds.intersected(data.client), erase};
        // From window to picture coordinates: with the client area at (2, 2) and the surface's
        // origin at (32, 52), a pending {12, 12, 22, 22} moves by (30, 50) to {42, 62, 52, 72}.
        begun.surface.visible &= area.movedBy(begun.surface.origin - data.client.origin());
        begun.updateRect = begun.updateRect.movedBy(POINT() - data.client.origin());
        return begun;
    });
}

PaintDC::PaintDC(HWND window) : PaintDC(window, begin(window)) {}

PaintDC::PaintDC(HWND window, const Begun& begun)
    : ScreenDC(begun.surface), updateRect_(begun.updateRect) {
    // Only possible here, once the base is complete, since the handler paints through this DC's
    // handle.
    if (begun.erase) SendMessage(window, WM_ERASEBKGND, handle().wparam());
}

ClientDC::ClientDC(HWND window) : ScreenDC(clientSurface(window)) {}

WindowDC::WindowDC(HWND window) : ScreenDC(wholeSurface(window)) {}

void paintBehind(HWND child, DC& dc) {
    const HWND parent = GetParent(child);
    const auto saved = dc.save();
    // For a child at (30, 20) in its parent this shifts by (-30, -20), so what the parent paints
    // at (30, 20) lands on the child's (0, 0).
    dc.OffsetOrigin(MapWindowPoint(parent, child, {}));
    SendMessage(parent, WM_ERASEBKGND, dc.handle().wparam());
    SendMessage(parent, WM_PRINTCLIENT, dc.handle().wparam(), PRF_CLIENT);
}

void InvalidateRect(HWND window, const RECT* area, bool erase) {
    RedrawWindow(window, area, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}

// Invalidates nothing, so a window without a pending request is not painted.
void UpdateWindow(HWND window) {
    RedrawWindow(window, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
}

void RedrawWindow(HWND window, const RECT* area, UINT flags) {
    with(window, [&](WindowData& data) {
        const RECT all = flags & RDW_FRAME ? data.bounds() : data.client;
        // A given area is in client coordinates and is cut to the client area, even with
        // RDW_FRAME; the borders are included only when no area is given.
        const RECT part = area ? area->movedBy(data.client.origin()).intersected(data.client) : all;
        const Spread spread = spreadOf(flags);
        if (flags & RDW_INVALIDATE) invalidate(data, part, flags & RDW_ERASE, spread);
        if (flags & RDW_INTERNALPAINT) requestPaint(data);
        if (flags & RDW_VALIDATE) {
            data.pending.area -= Region(part);
            // What lies outside a window that has shrunk since is nothing to wait for.
            data.pending.area &= Region(data.bounds());
            // The request is called off as a whole only when no part of it is left.
            if (data.pending.area.empty()) validate(data);
        }
        if (flags & RDW_ERASENOW && data.pending.erase) {
            ClientDC dc(window);
            dc.IntersectClipRegion(data.pending.area.movedBy(POINT() - data.client.origin()));
            // Cleared before the message is sent, so the WM_PAINT that follows does not erase
            // again. The area itself stays pending.
            data.pending.erase = false;
            SendMessage(window, WM_ERASEBKGND, dc.handle().wparam());
        }
        // Otherwise the painting waits for the message loop.
        if (!(flags & RDW_UPDATENOW)) return;
        paintNow(data, spread);
        handOverPictures(*data.thread);
    });
}

}  // namespace tovan
