/*
 * Keeps the state that painting uses and turns units into pixels by adding the origin and then
 * multiplying by the canvas's scale. A change of clipping only marks the canvas as out of date;
 * canvas() hands the region over at the next use. Painting therefore has to fetch the surface
 * through canvas(), while canvas_ alone will do for reading the scale or the pixels.
 */
#include "platform/drawing/dc.h"

#include <cmath>
#include <utility>

#include "platform/drawing/canvas.h"

namespace tovan {
namespace {

// Never destroyed: surfaces with static lifetime still take themselves out at exit.
HandleTable<DC>& table() {
    static auto* const surfaces = new HandleTable<DC>;
    return *surfaces;
}

RECT boundsOf(const Bitmap& bitmap) {
    return RECT::at({}, bitmap.size());
}

}  // namespace

DC::DC(const Bitmap& surface, POINT origin, const Region& clip)
    : handle_(table().add(this)), canvas_(std::make_unique<Canvas>(surface)) {
    state_.origin = origin;
    state_.clip = clip & Region(boundsOf(surface));
}

DC::~DC() {
    table().remove(handle_);
}

DC* DC::find(HDC handle) {
    return table().find(handle);
}

COLORREF DC::SetTextColor(COLORREF color) {
    return std::exchange(state_.textColor, color);
}

COLORREF DC::SetBkColor(COLORREF color) {
    return std::exchange(state_.bkColor, color);
}

bool DC::SetBkTransparent(bool transparent) {
    return std::exchange(state_.bkTransparent, transparent);
}

Font DC::SelectFont(const Font& font) {
    return std::exchange(state_.font, font);
}

Pen DC::SelectPen(const Pen& pen) {
    return std::exchange(state_.pen, pen);
}

Brush DC::SelectBrush(const Brush& brush) {
    return std::exchange(state_.brush, brush);
}

void DC::OffsetOrigin(POINT by) {
    state_.origin = state_.origin + by;
}

void DC::clipTo(Region clip) {
    state_.clip = std::move(clip);
    clipIsCurrent_ = false;
}

void DC::IntersectClipRect(const RECT& rect) {
    // clipTo takes its region by value, so the new one is complete before the emptied state_.clip
    // is assigned again.
    clipTo(std::move(state_.clip) & Region(rect.movedBy(state_.origin)));
}

void DC::IntersectClipRegion(const Region& region) {
    clipTo(std::move(state_.clip) & region.movedBy(state_.origin));
}

void DC::ExcludeClipRect(const RECT& rect) {
    clipTo(std::move(state_.clip) - Region(rect.movedBy(state_.origin)));
}

RECT DC::GetClipBox() const {
    // The clip is kept in units from the surface's corner: {5, 5, 15, 15} with the origin at (5,
    // 5) is reported as {0, 0, 10, 10}.
    return state_.clip.bounds().movedBy(POINT{} - state_.origin);
}

DC::Saved DC::save() {
    return Saved(*this);
}

DC::Saved::~Saved() {
    // Must be compared before the move, which gives the saved clip away.
    if (dc_.state_.clip != state_.clip) dc_.clipIsCurrent_ = false;
    dc_.state_ = std::move(state_);
}

Canvas& DC::canvas() const {
    if (!clipIsCurrent_) {
        const double scale = canvas_->scale();
        canvas_->setClip(scale == 1 ? state_.clip : state_.clip.scaledBy(scale, scale));
        clipIsCurrent_ = true;
    }
    return *canvas_;
}

RECT DC::toPixels(const RECT& rect) const {
    // Far outside of every surface, and still safe to count with.
    static constexpr double kFar = 1 << 28;
    // Adding in double keeps the sum from overflowing, and clamping comes before the conversion to
    // LONG. Edges are rounded, not sizes, so neighbours that share an edge meet: at scale 1.5,
    // unit 3 gives 4.5 and thus pixel 5 for both.
    const auto position = [scale = canvas_->scale()](LONG units, LONG origin) {
        const double pixels = (static_cast<double>(units) + origin) * scale;
        return static_cast<LONG>(std::lround(std::clamp(pixels, -kFar, kFar)));
    };
    return {position(rect.left, state_.origin.x), position(rect.top, state_.origin.y),
            position(rect.right, state_.origin.x), position(rect.bottom, state_.origin.y)};
}

int DC::lineWidth(int units) const {
    if (units <= 0) return 0;
    // Rounds to the nearest width with halves going down, but to no less than one pixel: at scale
    // 1.5, 1 unit gives 1 pixel and 2 units give 3.
    return std::max(1, static_cast<int>(std::ceil(units * canvas_->scale() - 0.5)));
}

MemoryDC::MemoryDC(const Bitmap& bitmap)
    : DC(bitmap, {}, Region(boundsOf(bitmap))), bitmap_(bitmap) {}

}  // namespace tovan
