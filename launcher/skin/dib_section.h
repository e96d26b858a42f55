#pragma once

#include <cstddef>
#include <optional>
#include <span>

#include "platform/drawing/dc.h"

namespace tovan {

/// A picture whose pixels the program works on: 32 bits with premultiplied alpha, or 24 bits, where
/// alpha is always 255.
class DIBSection {
  public:
    DIBSection() = default;
    DIBSection(SIZE size, int bitsPerPixel);

    /// Decodes PNG data; stays empty when it is none.
    static DIBSection CreateFromPNG(std::span<const std::byte> data, int bitsPerPixel);

    explicit operator bool() const { return static_cast<bool>(bitmap_); }
    SIZE size() const;
    int bitsPerPixel() const { return bitsPerPixel_; }
    const Bitmap& bitmap() const { return bitmap_; }
    /// A row's pixels from the top; empty below the last one.
    std::span<DWORD> GetRow(int y) const;
    ARGB GetPixel(POINT at) const;

    void Draw(DC& dc, POINT at) const;
    void StretchDraw(DC& dc, const RECT& target) const;
    void AlphaDraw(DC& dc, const RECT& target, BYTE alpha) const;
    /// Leaves out one colour; without a key that of the top-left pixel.
    void TransparentDraw(DC& dc, POINT at, std::optional<COLORREF> key = std::nullopt) const;

    enum class Tint {
        /// Every pixel takes the colour and keeps its alpha.
        replace,
        /// Grey pixels are shifted by the colour's distance from the middle grey.
        shiftGrey,
        /// The same, half-transparent pixels too.
        shiftAllGrey,
    };
    void Colorize(COLORREF color, Tint how);

    enum class Opaque { byAlpha, byKey };
    /// The pixels that are not transparent. A key matches up to 0x10 per channel above it.
    Region CreateRegion(Opaque how, std::optional<COLORREF> key = std::nullopt,
                        COLORREF tolerance = 0x101010) const;

  private:
    Bitmap bitmap_;
    int bitsPerPixel_ = 32;
};

}  // namespace tovan
