/*
 * Moves pixels between surfaces and bitmaps, either by combining them directly in transfer or
 * through a QPainter. Rectangles become pixels first, the source's with its own scale and the
 * target's with this DC's, and keepExisting then cuts both where the source ends. BitBlt resamples
 * a plain copy between different scales and otherwise uses transfer, as StretchBlt does when the
 * sizes differ. AlphaBlend and both forms of DrawBitmap end in blend, which takes pixels, not
 * units.
 */
#include <cmath>

#include "platform/drawing/canvas.h"
#include "platform/drawing/dc.h"

/// Copying and blending pictures.
namespace tovan {
namespace {

/// Leaves out what the source does not have, and the same share of the target.
void keepExisting(RECT& from, RECT& to, SIZE available) {
    const RECT part = from.intersected(RECT::at({}, available));
    if (part == from) return;
    const auto share = [](LONG distance, LONG length, LONG whole) {
        return static_cast<LONG>(std::lround(static_cast<double>(distance) * length / whole));
    };
    // A copy, because the shares need the full width and height while the edges of the target are
    // already moving. With a source 10 wide that begins at -2 and a target from 0 to 20, the left
    // edge moves by 2 * 20 / 10 = 4.
    const RECT whole = to;
    if (!part.empty() && !whole.empty()) {
        to.left += share(part.left - from.left, whole.width(), from.width());
        to.top += share(part.top - from.top, whole.height(), from.height());
        to.right -= share(from.right - part.right, whole.width(), from.width());
        to.bottom -= share(from.bottom - part.bottom, whole.height(), from.height());
    }
    // When nothing is left the target stays as it was, so callers have to test the source
    // rectangle for being empty.
    from = part;
}

/// Combines each pixel of the target with the nearest one of the source.
template <class Combine>
void transfer(const Canvas& canvas, RECT to, const Bitmap& picture, RECT from, Combine combine) {
    keepExisting(from, to, picture.pixelSize());
    if (from.empty() || to.empty()) return;
    const auto nearest = [](LONG at, LONG length, LONG sourceLength) {
        // Maps the middle of a target pixel. From 2 source pixels to 6, position 2 gives 5 * 2 /
        // 12 = 0 and position 3 gives 7 * 2 / 12 = 1. The 64 bits keep the product from
        // overflowing.
        return static_cast<LONG>((2 * std::int64_t{at} + 1) * sourceLength / (2 * length));
    };
    // The columns that take part, for rows that are stretched.
    const RECT visible = to.intersected(RECT::at({}, canvas.surface().pixelSize()));
    std::vector<LONG> columns;
    if (to.width() != from.width()) {
        for (LONG x = visible.left; x < visible.right; ++x)
            columns.push_back(from.left + nearest(x - to.left, to.width(), from.width()));
    }
    canvas.eachRow(to, [&](DWORD* pixels, LONG x, LONG y, LONG count) {
        const DWORD* row =
            picture.row(from.top + nearest(y - to.top, to.height(), from.height())).data();
        if (columns.empty()) {
            row += from.left + x - to.left;
            for (LONG i = 0; i < count; ++i) pixels[i] = combine(pixels[i], row[i]);
        } else {
            // The table begins at the first visible column, not at the target's left edge, which
            // may lie outside the surface.
            const LONG* column = columns.data() + (x - visible.left);
            for (LONG i = 0; i < count; ++i) pixels[i] = combine(pixels[i], row[column[i]]);
        }
    });
}

/// Copies between surfaces of different scales, where pixels do not meet pixels.
void resample(Canvas& canvas, const RECT& to, const Bitmap& picture, const RECT& from) {
    QPainter& painter = canvas.painter(true);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.drawImage(toQt(to), picture.data()->image(), toQt(from));
    // Back to Qt's default, since blend sets no mode of its own and counts on pixels being laid
    // over each other.
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
}

bool isNearly(SIZE a, SIZE b) {
    return std::abs(a.cx - b.cx) <= 1 && std::abs(a.cy - b.cy) <= 1;
}

}  // namespace

void DC::BitBlt(const RECT& to, const DC& source, POINT from, RasterOp op) {
    Bitmap picture = source.canvas_->surface();
    RECT target = toPixels(to);
    RECT pixels = source.toPixels(RECT::at(from, to.size()));
    keepExisting(pixels, target, picture.pixelSize());
    if (pixels.empty() || !canvas().reaches(target)) return;
    if (picture == canvas_->surface() && !pixels.intersected(target).empty()) {
        // Scrolling: what is still to be read must not be painted over.
        picture = toBitmap(picture.data()->image().copy(toQt(pixels)), picture.scale());
        // The copy holds just the part that is read, so its coordinates begin at zero.
        pixels = RECT::at({}, pixels.size());
    }
    // Only a plain copy is resampled. Mixed colours would make no sense as masks, so the other
    // operations take the nearest pixel even between scales.
    if (op == RasterOp::copy && picture.scale() != canvas_->scale())
        return resample(canvas(), target, picture, pixels);
    const auto put = [&](auto combine) { transfer(canvas(), target, picture, pixels, combine); };
    constexpr DWORD kColorBits = 0x00FFFFFF;
    switch (op) {
        case RasterOp::copy:
            return put([](DWORD, DWORD copied) { return copied; });
        case RasterOp::invert:
            // Masking `by` leaves the top byte of the target alone; and_ gets the same by setting
            // that byte in the mask.
            return put([](DWORD pixel, DWORD by) { return pixel ^ (by & kColorBits); });
        case RasterOp::and_:
            return put([](DWORD pixel, DWORD by) { return pixel & (by | ~kColorBits); });
    }
}

void DC::StretchBlt(const RECT& to, const DC& source, const RECT& from) {
    if (to.size() == from.size()) return BitBlt(to, source, from.origin());
    transfer(canvas(), toPixels(to), source.canvas_->surface(), source.toPixels(from),
             [](DWORD, DWORD pixel) { return pixel; });
}

void DC::blend(const RECT& to, const Bitmap& picture, const RECT& from, BYTE alpha, bool perPixel) {
    if (!picture || alpha == 0) return;
    RECT target = to;
    RECT pixels = from;
    // At fractions of a scale a rectangle is a pixel larger here and smaller there. Pictures that
    // were made for this scale stay sharp nevertheless.
    if (picture.scale() == canvas_->scale() && isNearly(to.size(), from.size()))
        target = RECT::at(to.origin(), from.size());
    keepExisting(pixels, target, picture.pixelSize());
    if (pixels.empty() || !canvas().reaches(target)) return;

    QPainter& painter = canvas().painter(target.size() != pixels.size());
    painter.setOpacity(alpha / 255.0);
    QImage source = picture.data()->image();
    if (!perPixel) {
        // Qt wants to see that there is no transparency.
        source = picture.data()->view(QImage::Format_RGB32).convertToFormat(source.format());
    }
    painter.drawImage(toQt(target), source, toQt(pixels));
    painter.setOpacity(1);
}

void DC::AlphaBlend(const RECT& to, const DC& source, const RECT& from, BYTE alpha, bool perPixel) {
    blend(toPixels(to), source.canvas_->surface(), source.toPixels(from), alpha, perPixel);
}

void DC::DrawBitmap(POINT at, const Bitmap& picture, BYTE alpha) {
    const SIZE pixels = picture.pixelSize();
    blend(toPixels(RECT::at(at, picture.size())), picture, RECT::at({}, pixels), alpha, true);
}

void DC::DrawBitmap(const RECT& to, const Bitmap& picture, const RECT& from, BYTE alpha) {
    const double scale = picture.scale();
    const auto position = [scale](LONG units) {
        return static_cast<LONG>(std::lround(units * scale));
    };
    // `from` counts in the picture's units, so it is the picture's scale that applies here and not
    // the one of this surface. The origin plays no part either.
    const RECT pixels{position(from.left), position(from.top), position(from.right),
                      position(from.bottom)};
    blend(toPixels(to), picture, pixels, alpha, true);
}

COLORREF DC::GetPixel(POINT at) const {
    const POINT pixel = toPixels(RECT::at(at, {1, 1})).origin();
    const auto row = canvas_->surface().row(pixel.y);
    // A row without pixels fails this test for every x, so nothing is read from it.
    if (pixel.x < 0 || pixel.x >= static_cast<LONG>(row.size())) return 0xFFFFFFFF;
    const DWORD color = row[static_cast<std::size_t>(pixel.x)];
    return RGB(static_cast<BYTE>(color >> 16), static_cast<BYTE>(color >> 8),
               static_cast<BYTE>(color));
}

}  // namespace tovan
