/*
 * Keeps a picture as 32-bit pixels and imitates shallower depths by limiting the colours these may
 * have. New pictures come in through SetBitmap, which also decides whether there is a colour
 * table; changing the palette, recolouring and drawing build on that state. Positions and sizes
 * are in units of the picture's scale, while rows and pixels are the real ones.
 */
#include "launcher/skin/dib_section.h"

#include <algorithm>
#include <utility>

#include "launcher/skin/color_table.h"
#include "platform/formats/png_picture.h"

namespace tovan::launcher {
namespace {

constexpr DWORD kOpaque = 0xFF000000;
// Clears the lower three bits of each colour channel and leaves alpha alone: 0x47 becomes 0x40.
constexpr DWORD kFiveBitsEach = 0xFFF8F8F8;
constexpr int kMiddleGrey = 128;
constexpr int kDeepestWithTable = 8;

std::vector<COLORREF> overwritten(std::vector<COLORREF> table, std::span<const COLORREF> palette) {
    // The table keeps its size: 2 colours replace its first two, and of 20 for a table of 16 the
    // last four are dropped.
    std::copy_n(palette.begin(), std::min(palette.size(), table.size()), table.begin());
    return table;
}

/// Each pixel takes the colour that `to` has where `from` has the nearest to its own.
void translate(const Bitmap& picture, std::span<const COLORREF> from,
               std::span<const COLORREF> to) {
    for (DWORD& pixel : picture.pixels()) {
        // The index is found in the first table and used in the second, so that must be at least
        // as long.
        pixel = withAlpha(to[nearestIndex(from, withoutAlpha(pixel))]);
    }
}

}  // namespace

void DIBSection::Create(SIZE size, int bitsPerPixel) {
    // A failure drops the old picture too, whereas SetBitmap alone would keep it.
    if (!SetBitmap(Bitmap::create(size), bitsPerPixel)) Reset();
}

bool DIBSection::CreateFromPNG(std::span<const std::byte> bytes, int bitsPerPixel) {
    auto picture = decodePng(bytes);
    return picture && SetBitmap(Bitmap(std::move(*picture)), bitsPerPixel);
}

bool DIBSection::SetBitmap(Bitmap picture, int bitsPerPixel, std::span<const COLORREF> palette) {
    if (!picture) return false;
    bitmap_ = std::move(picture);
    bitsPerPixel_ = bitsPerPixel;
    colorTable_.clear();
    if (bitsPerPixel <= kDeepestWithTable) {
        colorTable_ = overwritten(defaultColorTable(1U << bitsPerPixel), palette);
        // With the same table on both sides each pixel snaps to its nearest entry and becomes
        // opaque.
        translate(bitmap_, colorTable_, colorTable_);
    } else if (bitsPerPixel < 32) {
        // Below 32 bits there is no alpha, so the pixels are made opaque; 16 bits lose colour
        // precision as well.
        const DWORD kept = bitsPerPixel == 16 ? kFiveBitsEach : ~DWORD();
        for (DWORD& pixel : bitmap_.pixels()) pixel = (pixel | kOpaque) & kept;
    }
    return true;
}

void DIBSection::SetPalette(std::span<const COLORREF> palette) {
    if (colorTable_.empty()) return;
    // The pixels hold colours, not indices. Each is found again by its colour in the old table, so
    // where two entries were equal, the pixel follows the first.
    const auto before = std::exchange(colorTable_, overwritten(colorTable_, palette));
    translate(bitmap_, before, colorTable_);
}

ARGB DIBSection::GetPixel(POINT at) const {
    if (!RECT::at({}, size()).contains(at)) return 0;
    // At a scale of 1.5, x = 3 reads pixel 4.
    const std::span row = GetRowPtr(static_cast<int>(at.y * bitmap_.scale()));
    const auto x = static_cast<std::size_t>(at.x * bitmap_.scale());
    return x < row.size() ? row[x] : 0;
}

bool DIBSection::Draw(DC& dc, POINT at) const {
    return StretchDraw(dc, RECT::at(at, size()));
}

bool DIBSection::StretchDraw(DC& dc, const RECT& target) const {
    if (!bitmap_) return false;
    // The last argument switches off the pixels' own alpha, so that they cover the target.
    dc.AlphaBlend(target, GetMemoryDC(), RECT::at({}, size()), 255, false);
    return true;
}

bool DIBSection::AlphaDraw(DC& dc, const RECT& target, BYTE alpha) const {
    if (!bitmap_) return false;
    dc.AlphaBlend(target, GetMemoryDC(), RECT::at({}, size()), alpha);
    return true;
}

bool DIBSection::TransparentDraw(DC& dc, POINT at, std::optional<COLORREF> key) const {
    return keyedOut(key).AlphaDraw(dc, RECT::at(at, size()));
}

DIBSection DIBSection::keyedOut(std::optional<COLORREF> key) const {
    DIBSection copy;
    if (!bitmap_ || !copy.SetBitmap(Bitmap::create(size(), bitmap_.scale()))) return copy;
    // Both sides are compared as opaque, so alpha plays no part in the match.
    const DWORD unseen = key ? withAlpha(*key) : GetPixel({}) | kOpaque;
    for (int y = 0; y < copy.bitmap_.pixelSize().cy; ++y) {
        const std::span from = GetRowPtr(y);
        const std::span to = copy.GetRowPtr(y);
        for (std::size_t x = 0; x < std::min(from.size(), to.size()); ++x) {
            const DWORD solid = from[x] | kOpaque;
            // A hidden pixel loses its colour along with its alpha, since the pixels are
            // premultiplied. The others become opaque.
            to[x] = solid == unseen ? 0 : solid;
        }
    }
    return copy;
}

void DIBSection::Colorize(COLORREF color, bool relative, bool includePartial) {
    // Shallower pictures stay as they are; new colours would break the limits that SetBitmap set.
    if (bitsPerPixel_ < 24) return;
    for (DWORD& pixel : bitmap_.pixels()) {
        const int alpha = static_cast<int>(pixel >> 24);
        const int red = pixel >> 16 & 0xFF;
        const int green = pixel >> 8 & 0xFF;
        const int blue = pixel & 0xFF;
        const bool isGrey = red == green && green == blue;
        // A shift leaves out pixels with a channel at 0, and below 32 bits those that aren't grey.
        // Partly transparent ones take part only on request.
        const bool canShift = (alpha == 255 || includePartial) && red && green && blue &&
                              (isGrey || bitsPerPixel_ == 32);
        if (relative && !canShift) continue;
        // No channel of a premultiplied pixel exceeds its alpha.
        const auto changed = [&](int channel, int to) {
            // Shifting 200 by a tint of 255 gives 327, cut to 255 in an opaque pixel. Replacing
            // with 200 at alpha 128 gives 100.
            return static_cast<DWORD>(relative ? std::clamp(channel + to - kMiddleGrey, 0, alpha)
                                               : to * alpha / 255);
        };
        pixel = (pixel & kOpaque) | changed(red, GetRValue(color)) << 16 |
                changed(green, GetGValue(color)) << 8 | changed(blue, GetBValue(color));
    }
}

Region DIBSection::CreateRegion(bool useAlpha, std::optional<SIZE> fittedTo,
                                std::optional<COLORREF> key, COLORREF tolerance) const {
    if (!bitmap_) return {};
    // The key and the tolerance count only without alpha; the key is the top-left colour unless
    // given.
    Region region =
        useAlpha ? bitmap_.opaqueRegion()
                 : bitmap_.regionWithout(key.value_or(withoutAlpha(GetPixel({}))), tolerance);
    return fittedTo ? fitted(region, *fittedTo) : region;
}

Region fitted(const Region& region, SIZE size) {
    const RECT bounds = region.bounds();
    // Nothing can be stretched here, and the width or height below could be zero.
    if (bounds.empty()) return region;
    // Measured by the region's own bounds: one that spans 50 columns of a wider picture grows
    // fourfold for a width of 200.
    return region.scaledBy(static_cast<double>(size.cx) / bounds.width(),
                           static_cast<double>(size.cy) / bounds.height());
}

}  // namespace tovan::launcher
