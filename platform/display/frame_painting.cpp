/*
 * Paints the program's last picture into a backing store and flushes it to the screen. Both
 * refresh, with the areas that changed, and paintEvent lead to paint, which turns units into
 * device pixels and draws in layers: the picture, then the outline's cut and soft edge for
 * translucent windows, then the text that an input method is composing. Areas named units are in
 * Qt's coordinates, those named pixels are in the screen's.
 */
#include <QExposeEvent>
#include <QPainter>
#include <cmath>

#include "platform/display/display_server.h"
#include "platform/display/frame.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/dc.h"

/// Bringing a window's last picture to the screen.
namespace tovan::display {

namespace {

/// The pixels of an area in units; those that it only touches too.
QRegion toPixels(const QRegion& units, double scale) {
    QRegion pixels;
    for (const QRect& rect : units) {
        const QRectF exact(rect.x() * scale, rect.y() * scale, rect.width() * scale,
                           rect.height() * scale);
        // At a scale of 1.5, the unit at 1 with width 1 reaches from 1.5 to 3, and gives the
        // pixels 1 and 2.
        pixels += exact.toAlignedRect();
    }
    return pixels;
}

Bitmap pictureOfComposition(std::u16string_view text, LONG height) {
    // As wide as the text, which a passing DC measures, and as high as the caret.
    MemoryDC dc(SIZE{MemoryDC().GetTextExtent(text).cx, height});
    const RECT all = RECT::at({}, dc.bitmap().size());
    const COLORREF ink = GetSysColor(SysColor::windowText);
    dc.FillRect(all, GetSysColor(SysColor::window));
    dc.SetBkTransparent(true);
    dc.SetTextColor(ink);
    dc.DrawText(text, all, DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    // Underlines the text along its bottom row, as is usual for text that is not final.
    dc.FillRect({0, height - 1, all.right, height}, ink);
    return dc.bitmap();
}

}  // namespace

void Frame::refresh() {
    // Taken even while the window is hidden, so changes do not pile up; appear decides whether the
    // window may show yet.
    const Region changed = picture_->takeChanges();
    if (!isVisible()) return appear();
    // What is hidden is painted when it comes up.
    if (isExposed()) paint(toQt(changed));
}

void Frame::paintEvent(QPaintEvent* event) {
    paint(event->region());
}

void Frame::paint(QRegion units) {
    const double scale = devicePixelRatio();
    if (store_.size() != size()) {
        // A store of a new size need not hold the old content, so the whole window is painted.
        store_.resize(size());
        units = QRect({}, size());
    }
    if (scale != std::floor(scale)) {
        // Qt rounds the area to pixels, and might leave out the last ones.
        QRegion wider;
        for (const QRect& rect : units) wider += rect.adjusted(-1, -1, 1, 1);
        units = wider & QRect({}, size());
    }
    const QRegion pixels = toPixels(units, scale);
    store_.beginPaint(units);
    {
        QPainter painter(store_.paintDevice());
        // The store's painter counts in units. This undoes its scale, so that the clip and the
        // drawing below are in pixels.
        painter.scale(1 / scale, 1 / scale);
        painter.setClipRegion(pixels);
        picture_->look([&](const QImage& picture, double pictureScale) {
            // A picture made for scale 1 on a screen of scale 2 is stretched by 2; equal scales
            // give 1.
            paintPicture(painter, picture, scale / pictureScale, pixels);
        });
        paintComposition(painter);
    }
    store_.endPaint();
    store_.flush(units);
}

void Frame::paintPicture(QPainter& painter, const QImage& picture, double stretch,
                         const QRegion& pixels) {
    // Replaces pixels instead of blending. Both cutOff and softenEdge rely on it: painted over in
    // the usual mode, a transparent color would change nothing.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    const QSizeF shown = QSizeF(picture.size()) * stretch;
    // A window that has grown is filled up until its program has painted it.
    const QRgb corner = picture.pixel(picture.width() - 1, picture.height() - 1);
    // If the picture covers 800 pixels of a width of 1000, the other 200 get the color of its
    // bottom right pixel.
    for (const QRect& rest : pixels - QRect({}, shown.toSize())) painter.fillRect(rest, corner);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, stretch != 1);
    painter.drawImage(QRectF({}, shown), picture);
    // Other windows have their outline as a mask, set by followOutline.
    if (!translucent_ || !how_.outline) return;
    // Cutting comes first, because edge pixels may lie outside the outline and would be wiped out
    // again.
    cutOff(painter, pixels);
    softenEdge(painter, picture, pixels);
}

void Frame::cutOff(QPainter& painter, const QRegion& pixels) {
    // The window has no other shape. While it grows, its outline is still that of the old size.
    const double scale = devicePixelRatio();
    const Region outline = how_.outline->scaledBy(scale, scale);
    // What the bounds hold beyond the outline, such as rounded corners. Parts past the old bounds
    // are left alone.
    const QRegion outside = QRegion(toQt(outline.bounds())) - toQt(outline);
    for (const QRect& rect : outside.intersected(pixels)) painter.fillRect(rect, Qt::transparent);
}

void Frame::showComposition(const QString& text) {
    const std::optional<RECT>& caret = server_.caret();
    if (text.isEmpty() && !composition_) return;
    composition_ = caret && !text.isEmpty()
                       ? pictureOfComposition(text.toStdU16String(), caret->height())
                       : Bitmap();
    // The whole window, since the place of the previous composition is not kept and must be
    // covered by the picture again.
    if (isExposed()) paint(QRect({}, size()));
}

void Frame::paintComposition(QPainter& painter) {
    const std::optional<RECT>& caret = server_.caret();
    if (!composition_ || !caret) return;
    // From the desktop to the window in units; the painter wants pixels, hence the ratio below.
    const QPoint place = server_.appearance().toDesktop(*caret).topLeft() - position();
    painter.drawImage(place * devicePixelRatio(), composition_.data()->image());
}

void Frame::softenEdge(QPainter& painter, const QImage& picture, const QRegion& pixels) {
    const double scale = devicePixelRatio();
    // The edge is kept between paintings and worked out anew for another size. A new outline of
    // the same size counts as well, because followOutline empties edgeSize_.
    if (edgeSize_ != picture.size()) {
        edgeSize_ = picture.size();
        const RECT bounds = how_.outline->bounds();
        edge_ = softEdge(*how_.outline, {bounds.right, bounds.bottom}, scale);
    }
    // Beyond the outline nothing has been painted, so the color comes from further inside.
    const QPoint middle = picture.rect().center();
    // Two units in pixels, rounded up: 3 at a scale of 1.5. The step goes towards the middle on
    // both axes.
    const int inwards = static_cast<int>(std::ceil(2 * scale));
    const auto colorAt = [&](QPoint place) {
        const POINT unit{static_cast<LONG>(place.x() / scale),
                         static_cast<LONG>(place.y() / scale)};
        if (how_.outline->contains(unit)) return picture.pixelColor(place);
        return picture.pixelColor(place.x() + (place.x() < middle.x() ? inwards : -inwards),
                                  place.y() + (place.y() < middle.y() ? inwards : -inwards));
    };
    for (const auto& [at, opacity] : edge_) {
        const QPoint place(at.x, at.y);
        // Pixels outside the area were not repainted just now, and a place beyond the picture has
        // no color to take.
        if (!pixels.contains(place) || !picture.valid(place)) continue;
        QColor color = colorAt(place);
        color.setAlpha(opacity);
        painter.fillRect(QRect(place, QSize(1, 1)), color);
    }
}

}  // namespace tovan::display
