/*
 * Paints areas, outlines and lines in pixels, once toPixels has applied origin and scale. Plain
 * colours, frames and level or upright lines are written directly by fill, while round shapes,
 * polygons and slanting lines go to a QPainter with the pen of the state. Rectangles with a brush
 * go through the canvas's apply, which is given a function that joins two pixels. The QPainter
 * shapes first ask whether the canvas is reached at all and return if not.
 */
#include <cmath>

#include "platform/drawing/canvas.h"
#include "platform/drawing/dc.h"

/// Areas and lines.
namespace tovan {
namespace {

constexpr DWORD kColorBits = 0x00FFFFFF;

QBrush toQtBrush(const Brush& brush) {
    if (brush.fillsNothing()) return Qt::NoBrush;
    const Bitmap* pattern = brush.data()->pattern();
    return pattern ? QBrush(pattern->data()->image()) : QBrush(toQt(brush.data()->color()));
}

/// The painter, ready for a closed shape.
QPainter& shapePainter(Canvas& canvas, COLORREF color, int width, const Brush& brush) {
    QPainter& painter = canvas.painter(true);
    painter.setPen(width > 0 ? QPen(toQt(color), width) : QPen(Qt::NoPen));
    painter.setBrush(toQtBrush(brush));
    return painter;
}

/// The middle of the outline, so that the outline ends where the rectangle does.
QRectF middleOfOutline(const RECT& pixels, int width) {
    // Qt draws a pen half to each side of the path. For width 3 in a rectangle from 0 to 10 the
    // path runs from 1.5 to 8.5, and the outline fills 0 to 10 exactly.
    const double half = width / 2.0;
    return QRectF(toQt(pixels)).adjusted(half, half, -half, -half);
}

}  // namespace

void DC::FillRect(const RECT& rect, const Brush& brush) {
    canvas().apply(brush, toPixels(rect), toPixels({}).origin(),
                   [](DWORD, DWORD color) { return color; });
}

void DC::FillRect(const RECT& rect, COLORREF color) {
    fill(toPixels(rect), color);
}

void DC::fill(const RECT& pixels, COLORREF color) {
    canvas().eachRow(pixels, [argb = withAlpha(color)](DWORD* row, LONG, LONG, LONG count) {
        std::fill_n(row, count, argb);
    });
}

void DC::FillRegion(const Region& region, const Brush& brush) {
    // Puts the clipping back on return; the region serves as a clip only for this one fill.
    const Saved saved(*this);
    IntersectClipRegion(region);
    FillRect(region.bounds(), brush);
}

void DC::frame(const RECT& pixels, int width, COLORREF color) {
    const RECT inside = pixels.grownBy(-width, -width);
    // A frame thicker than half of the rectangle leaves no interior, and the strips below would
    // overlap or turn inside out.
    if (inside.empty()) return fill(pixels, color);
    fill({pixels.left, pixels.top, pixels.right, inside.top}, color);
    // The side strips run only between the top and bottom ones, so no pixel is painted twice. For
    // {0, 0, 7, 7} and width 1 this one is {0, 1, 1, 6}.
    fill({pixels.left, inside.top, inside.left, inside.bottom}, color);
    fill({inside.right, inside.top, pixels.right, inside.bottom}, color);
    fill({pixels.left, inside.bottom, pixels.right, pixels.bottom}, color);
}

void DC::FrameRect(const RECT& rect, COLORREF color) {
    frame(toPixels(rect), lineWidth(1), color);
}

void DC::RoundRect(const RECT& rect, SIZE corner) {
    const RECT pixels = toPixels(rect);
    if (!canvas().reaches(pixels)) return;
    const int width = lineWidth(state_.pen.width);
    const auto radius = [&](LONG diameter) {
        // The corner is given as a diameter at the outer edge, but Qt wants the radius at the
        // middle of the outline: 14 with a pen of 1 at scale 1 gives 6.5. A thick pen must not
        // make it negative.
        return std::max(0.0, (diameter * canvas_->scale() - width) / 2);
    };
    shapePainter(canvas(), state_.pen.color, width, state_.brush)
        .drawRoundedRect(middleOfOutline(pixels, width), radius(corner.cx), radius(corner.cy));
}

void DC::Ellipse(const RECT& rect) {
    const RECT pixels = toPixels(rect);
    if (!canvas().reaches(pixels)) return;
    const int width = lineWidth(state_.pen.width);
    shapePainter(canvas(), state_.pen.color, width, state_.brush)
        .drawEllipse(middleOfOutline(pixels, width));
}

void DC::Polygon(std::span<const POINT> points) {
    RECT bounds;
    QPolygonF corners;
    for (const POINT point : points) {
        const RECT pixel = toPixels(RECT::at(point, {1, 1}));
        bounds = bounds.united(pixel);
        // Corners lie in the middle of the unit that a point names: at scale 1, (3, 4) becomes
        // (3.5, 4.5).
        corners << QPointF(pixel.left + pixel.right, pixel.top + pixel.bottom) / 2;
    }
    if (!canvas().reaches(bounds)) return;
    shapePainter(canvas(), state_.pen.color, lineWidth(state_.pen.width), state_.brush)
        .drawPolygon(corners);
}

void DC::Line(POINT from, POINT to) {
    const int width = lineWidth(state_.pen.width);
    if (width == 0 || from == to) return;
    RECT pixels = toPixels({from.x, from.y, to.x, to.y});
    if (from.x != to.x && from.y != to.y) {
        const RECT bounds{std::min(pixels.left, pixels.right), std::min(pixels.top, pixels.bottom),
                          std::max(pixels.left, pixels.right), std::max(pixels.top, pixels.bottom)};
        // The pen spreads beyond the end points, so the test needs a margin or lines just outside
        // of the surface would lose their visible edge.
        const LONG reach = width + lineWidth(1);
        if (!canvas().reaches(bounds.grownBy(reach, reach))) return;
        const double half = canvas_->scale() / 2;
        shapePainter(canvas(), state_.pen.color, width, Brush::null())
            .drawLine(QPointF(pixels.left + half, pixels.top + half),
                      QPointF(pixels.right + half, pixels.bottom + half));
        return;
    }
    if (from.y == to.y) {
        // The thickness is laid around the line: width 3 adds a row on either side, and width 2
        // takes the line's own row and the one below.
        pixels.top -= (width - 1) / 2;
        pixels.bottom = pixels.top + width;
        if (pixels.left > pixels.right) std::swap(pixels.left, pixels.right);
    } else {
        pixels.left -= (width - 1) / 2;
        pixels.right = pixels.left + width;
        if (pixels.top > pixels.bottom) std::swap(pixels.top, pixels.bottom);
    }
    fill(pixels, state_.pen.color);
}

void DC::InvertRect(const RECT& rect, const Brush& pattern) {
    // Exclusive or with the same pattern restores the pixel the second time; the mask keeps its
    // top byte out of it.
    canvas().apply(pattern, toPixels(rect), toPixels({}).origin(),
                   [](DWORD pixel, DWORD by) { return pixel ^ (by & kColorBits); });
}

void DC::GradientFill(const RECT& rect, COLORREF top, COLORREF bottom) {
    const RECT area = toPixels(rect);
    canvas().eachRow(area, [&](DWORD* pixels, LONG, LONG y, LONG count) {
        // Measured at the middle of the row and from the top of the whole area, so clipping does
        // not shift the colours. Four rows give 0.125, 0.375, 0.625 and 0.875.
        const double down = (y - area.top + 0.5) / area.height();
        std::fill_n(pixels, count, withAlpha(mixed(top, bottom, down)));
    });
}

}  // namespace tovan
