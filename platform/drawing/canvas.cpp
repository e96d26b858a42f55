/*
 * Keeps the clip for both ways of painting: direct writes consult it for each area, and the
 * QPainter, opened on first use, takes it over when it is next asked for.
 */
#include "platform/drawing/canvas.h"

namespace tovan {

QRegion toQt(const Region& region) {
    std::vector<QRect> rects;
    for (const RECT& rect : region.rects()) rects.push_back(toQt(rect));
    QRegion converted;
    converted.setRects(rects.data(), static_cast<int>(rects.size()));
    return converted;
}

void Canvas::setClip(Region clip) {
    const SIZE size = surface_.pixelSize();
    clip_ = std::move(clip);
    // Direct writes use row pointers without a check of their own, so the clip must stay inside
    // the bitmap: on 100 pixels, -5 to 120 becomes 0 to 100.
    clip_ &= Region(RECT{0, 0, size.cx, size.cy});
    painterIsClipped_ = false;
}

QPainter& Canvas::painter(bool smooth) {
    if (!painter_) {
        target_ = surface_.data()->view();
        painter_.emplace(&target_);
    }
    if (!painterIsClipped_) {
        const auto rects = clip_.rects();
        if (rects.size() == 1) {
            painter_->setClipRect(toQt(rects.front()));
        } else {
            painter_->setClipRegion(toQt(clip_));
        }
        painterIsClipped_ = true;
    }
    constexpr auto kSmooth = QPainter::Antialiasing | QPainter::SmoothPixmapTransform;
    if (painter_->testRenderHint(QPainter::Antialiasing) != smooth)
        painter_->setRenderHints(kSmooth, smooth);
    return *painter_;
}

}  // namespace tovan
