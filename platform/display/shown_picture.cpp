/*
 * Holds a window's pixels between the thread that paints them and the one that shows them. put
 * copies the changed parts and gathers their region until takeChanges fetches it; one lock guards
 * pixels, scale and region together.
 */
#include "platform/display/shown_picture.h"

#include <cmath>

namespace tovan::display {

namespace {

/// Frames are painted over nothing, so their edges may be left half transparent. Here the colour
/// counts; what is to be seen through the window is up to its outline.
DWORD opaque(DWORD pixel) {
    // Colours are stored multiplied by alpha, so 0x80400000 becomes about 0xFF800000. A fully
    // transparent pixel turns black.
    return qAlpha(pixel) == 0xFF ? pixel : qUnpremultiply(pixel) | 0xFF000000;
}

// Rounds outwards, so that pixels covered in part are copied too: at scale 1.5, units 1 to 3
// become pixels 1 to 5.
RECT toPixels(const RECT& units, double scale, const QImage& picture) {
    const auto down = [&](LONG unit) { return static_cast<LONG>(std::floor(unit * scale)); };
    const auto up = [&](LONG unit) { return static_cast<LONG>(std::ceil(unit * scale)); };
    return RECT{down(units.left), down(units.top), up(units.right), up(units.bottom)}.intersected(
        {0, 0, picture.width(), picture.height()});
}

}  // namespace

bool ShownPicture::put(const Bitmap& picture, const Region& changed) {
    std::scoped_lock lock(changing_);
    const auto [width, height] = picture.pixelSize();
    const bool resized = pixels_.size() != QSize(width, height);
    if (resized) pixels_ = QImage(width, height, QImage::Format_RGB32);
    scale_ = picture.scale();
    // A new image starts with undefined pixels, so all of it is copied, whatever the caller names
    // as changed.
    const Region copied = resized ? Region(RECT::at({}, picture.size())) : changed;
    for (const RECT& rect : copied.rects()) {
        const RECT part = toPixels(rect, scale_, pixels_);
        for (LONG y = part.top; y < part.bottom; ++y) {
            const auto from = picture.row(y).subspan(part.left, part.width());
            auto* const to = reinterpret_cast<DWORD*>(pixels_.scanLine(y)) + part.left;
            std::ranges::transform(from, to, opaque);
        }
    }
    // Asked before the new part is added: true means that the display has been told and has not
    // yet fetched.
    const bool told = !changed_.empty();
    changed_ |= copied;
    return !told;
}

Region ShownPicture::takeChanges() {
    std::scoped_lock lock(changing_);
    // Emptying the region makes the next put report news again.
    return std::exchange(changed_, {});
}

bool ShownPicture::empty() const {
    std::scoped_lock lock(changing_);
    return pixels_.isNull();
}

}  // namespace tovan::display
