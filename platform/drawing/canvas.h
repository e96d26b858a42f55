#pragma once

#include <QPainter>
#include <algorithm>
#include <optional>

#include "platform/drawing/bitmap_data.h"
#include "platform/drawing/brush_data.h"

namespace tovan {

inline QRect toQt(const RECT& rect) {
    return {rect.left, rect.top, rect.width(), rect.height()};
}
inline QColor toQt(COLORREF color) {
    return {GetRValue(color), GetGValue(color), GetBValue(color)};
}

QRegion toQt(const Region& region);

/// The pixels behind a DC. Rectangles here count pixels of the bitmap; areas are written directly,
/// everything with slopes, letters or transparency goes through one painter that stays open.
class Canvas {
  public:
    /// Paints nothing when there is no bitmap.
    explicit Canvas(const Bitmap& surface) : surface_(surface), scale_(surface.scale()) {}

    const Bitmap& surface() const { return surface_; }
    double scale() const { return scale_; }

    /// The pixels that may be touched.
    void setClip(Region clip);
    bool reaches(const RECT& area) const { return clip_.intersects(area); }

    /// Calls `paint(pixels, x, y, count)` for each piece of a row that lies in the area and may be
    /// touched.
    template <class Paint>
    void eachRow(const RECT& area, Paint paint) const;

    /// Puts `combine(pixel, pixel of the brush)` in each pixel's place. Patterns begin at `origin`.
    template <class Combine>
    void apply(const Brush& brush, const RECT& area, POINT origin, Combine combine) const;

    /// With the clipping in force. Smooth edges and scaling are the caller's choice.
    QPainter& painter(bool smooth = false);

  private:
    Bitmap surface_;
    double scale_;
    Region clip_;
    QImage target_;
    std::optional<QPainter> painter_;
    bool painterIsClipped_ = false;
};

template <class Paint>
void Canvas::eachRow(const RECT& area, Paint paint) const {
    if (area.empty()) return;
    const auto rects = clip_.rects();
    const auto above = [&](const RECT& rect) { return rect.bottom <= area.top; };
    for (auto rect = std::ranges::partition_point(rects, above);
         rect != rects.end() && rect->top < area.bottom; ++rect) {
        const RECT part = rect->intersected(area);
        for (LONG y = part.top; y < part.bottom; ++y)
            paint(surface_.data()->row(y) + part.left, part.left, y, part.width());
    }
}

template <class Combine>
void Canvas::apply(const Brush& brush, const RECT& area, POINT origin, Combine combine) const {
    if (brush.fillsNothing()) return;
    if (const Bitmap* tile = brush.data()->pattern()) {
        const auto [width, height] = tile->pixelSize();
        if (width == 0) return;
        const auto place = [](LONG distance, LONG length) {
            return (distance % length + length) % length;
        };
        eachRow(area, [&](DWORD* pixels, LONG x, LONG y, LONG count) {
            const auto row = tile->row(place(y - origin.y, height));
            for (LONG i = 0; i < count; ++i)
                pixels[i] = combine(pixels[i], row[place(x + i - origin.x, width)]);
        });
    } else {
        const DWORD color = withAlpha(brush.data()->color());
        eachRow(area, [&](DWORD* pixels, LONG, LONG, LONG count) {
            for (LONG i = 0; i < count; ++i) pixels[i] = combine(pixels[i], color);
        });
    }
}

}  // namespace tovan
