#include "launcher/skin/dib_section.h"

#include <algorithm>

#include "platform/formats/png_picture.h"

namespace tovan::launcher {
namespace {

constexpr DWORD kOpaque = 0xFF000000;
constexpr int kMiddleGrey = 128;

}  // namespace

void DIBSection::Create(SIZE size, int bitsPerPixel) {
    if (!SetBitmap(Bitmap::create(size), bitsPerPixel)) Reset();
}

bool DIBSection::CreateFromPNG(std::span<const std::byte> bytes, int bitsPerPixel) {
    auto picture = decodePng(bytes);
    return picture && SetBitmap(Bitmap(std::move(*picture)), bitsPerPixel);
}

bool DIBSection::SetBitmap(Bitmap picture, int bitsPerPixel) {
    if (!picture) return false;
    bitmap_ = std::move(picture);
    opaque_ = bitsPerPixel < 32;
    if (opaque_) {
        for (DWORD& pixel : bitmap_.pixels()) pixel |= kOpaque;
    }
    return true;
}

ARGB DIBSection::GetPixel(POINT at) const {
    if (!RECT::at({}, size()).contains(at)) return 0;
    const std::span row = GetRowPtr(static_cast<int>(at.y * bitmap_.scale()));
    const auto x = static_cast<std::size_t>(at.x * bitmap_.scale());
    return x < row.size() ? row[x] : 0;
}

bool DIBSection::Draw(DC& dc, POINT at) const {
    return StretchDraw(dc, RECT::at(at, size()));
}

bool DIBSection::StretchDraw(DC& dc, const RECT& target) const {
    if (!bitmap_) return false;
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
    const DWORD unseen = key ? withAlpha(*key) : GetPixel({}) | kOpaque;
    for (int y = 0; y < copy.bitmap_.pixelSize().cy; ++y) {
        const std::span from = GetRowPtr(y);
        const std::span to = copy.GetRowPtr(y);
        for (std::size_t x = 0; x < std::min(from.size(), to.size()); ++x) {
            const DWORD solid = from[x] | kOpaque;
            to[x] = solid == unseen ? 0 : solid;
        }
    }
    return copy;
}

void DIBSection::Colorize(COLORREF color, bool relative, bool includePartial) {
    for (DWORD& pixel : bitmap_.pixels()) {
        const int alpha = static_cast<int>(pixel >> 24);
        const int red = pixel >> 16 & 0xFF;
        const int green = pixel >> 8 & 0xFF;
        const int blue = pixel & 0xFF;
        const bool isGrey = red == green && green == blue;
        const bool canShift =
            (alpha == 255 || includePartial) && red && green && blue && (isGrey || !opaque_);
        if (relative && !canShift) continue;
        // No channel of a premultiplied pixel exceeds its alpha.
        const auto changed = [&](int channel, int to) {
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
    Region region =
        useAlpha ? bitmap_.opaqueRegion()
                 : bitmap_.regionWithout(key.value_or(withoutAlpha(GetPixel({}))), tolerance);
    return fittedTo ? fitted(region, *fittedTo) : region;
}

Region fitted(const Region& region, SIZE size) {
    const RECT bounds = region.bounds();
    if (bounds.empty()) return region;
    return region.scaledBy(static_cast<double>(size.cx) / bounds.width(),
                           static_cast<double>(size.cy) / bounds.height());
}

}  // namespace tovan::launcher
