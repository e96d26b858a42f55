/*
 * Draws a window's border, a thin line or a thicker ring for the focus, and puts it back after
 * contents have painted over its corners. borderOf() chooses rectangle, pen and radius from the
 * current focus and interface state, and paintBorder() fills what lies outside the rounded shape
 * before drawing the line. restoreBorders() climbs from the painted window through its parents and
 * repeats this where the painted area may have touched a border.
 */
#include "platform/window/internal/window_frame.h"

#include <cmath>

#include "platform/window/input.h"
#include "platform/window/internal/painting.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_values.h"
#include "platform/window/paint.h"

namespace tovan {

namespace {

constexpr LONG kRadius = 7;

struct Border {
    RECT place;
    Pen line;
    LONG radius = 0;
};

bool hasBorder(const WindowData& window) {
    return window.client.left > 0;
}

Border borderOf(const WindowData& window) {
    const LONG width = window.client.left;
    const bool focused = window.thread->input.focus == window.handle;
    const bool marked = focused && !(window.interfaceState & UISF_HIDEFOCUS);
    // A wide border is a line around the contents, with room for the ring.
    const LONG outside = std::max(width - (marked ? 2 : 1), 0);
    Border border{.place = window.bounds().grownBy(-outside, -outside),
                  .line = {GetSysColor(focused ? SysColor::darkShadow3d : SysColor::buttonShadow)}};
    if (marked) border.line = {focusColor(), 2};
    const LONG shorter = std::min(border.place.width(), border.place.height());
    // The desktop cuts top-level windows straight.
    if (window.parent) border.radius = std::clamp(shorter / 4, 0, kRadius);
    return border;
}

/// What lies within the middle of the border's line.
Region insideOf(const Border& border) {
    const auto [left, top, right, bottom] = border.place;
    std::vector<RECT> rows;
    const auto addRow = [&](LONG y, LONG below) {
        const double middle = border.radius - 0.5;
        // Distance of the row from the centre of the nearer pair of corners. With radius 7, the
        // first row has up = 6.5 and an inset of 6.5, rounded to 7; the fourth has up = 3.5 and an
        // inset of about 1.02, rounded to 1.
        const double up =
            std::max(border.radius - (y - top) - 0.5, y + 0.5 - bottom + border.radius);
        const double in =
            up <= 0 ? 0 : middle - std::sqrt(std::max(middle * middle - up * up, 0.0));
        const auto inset = static_cast<LONG>(std::lround(in));
        rows.push_back({left + inset, y, right - inset, below});
    };
    for (LONG y = top; y < top + border.radius; ++y) addRow(y, y + 1);
    rows.push_back({left, top + border.radius, right, bottom - border.radius});
    for (LONG y = bottom - border.radius; y < bottom; ++y) addRow(y, y + 1);
    return Region(rows);
}

}  // namespace

void paintBorder(WindowData& window, DC& dc) {
    if (!hasBorder(window)) return;
    const Border border = borderOf(window);
    const auto saved = dc.save();
    if (window.parent) {
        const auto around = dc.save();
        const RECT inner = window.bounds().grownBy(-window.client.left, -window.client.left);
        // Leaves out the inside of the shape, so what is behind shows in the corners and around
        // the line without erasing the contents.
        dc.IntersectClipRegion(Region(window.bounds()) - (insideOf(border) & Region(inner)));
        dc.OffsetOrigin(window.client.origin());
        paintBehind(window.handle, dc);
    }
    dc.SelectPen(border.line);
    dc.SelectBrush(Brush::null());
    // RoundRect takes the full width and height of the corner ellipse, hence twice the radius.
    dc.RoundRect(border.place, {2 * border.radius, 2 * border.radius});
}

void restoreBorders(WindowData& window, const Region& painted) {
    Region area = painted;
    for (WindowData* each = &window; each; each = each->parent) {
        if (hasBorder(*each)) {
            // Only where the corners and the ring reach into the contents.
            const RECT middle = each->bounds().grownBy(-kRadius, -2);
            const RECT tall = each->bounds().grownBy(-2, -kRadius);
            const RECT changed = area.bounds();
            // A change that fits into either rectangle touches neither corners nor ring. In a
            // window of 100 by 50, (10, 3)-(50, 20) fits into `middle` and is skipped, while (3,
            // 3)-(20, 20) fits into neither and brings the border back.
            if (changed.intersected(middle) != changed && changed.intersected(tall) != changed) {
                WindowDC dc(each->handle);
                dc.IntersectClipRegion(area);
                paintBorder(*each, dc);
            }
        }
        if (each->parent) {
            // The parent is next, so the area moves into the coordinates of the parent's own
            // corner, not of its client area.
            area = area.movedBy(each->place.origin() + each->parent->client.origin());
        }
    }
}

void redrawBorder(HWND window) {
    with(window, [](WindowData& data) {
        if (hasBorder(data)) invalidate(data, data.bounds(), true, Spread::window);
    });
}

}  // namespace tovan
