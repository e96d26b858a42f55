#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "platform/drawing/dc.h"

namespace tovan::launcher {

/// A device-independent bitmap of 1, 4, 8, 16 (5-5-5), 24 or 32 bits. Every depth is held in 32
/// bits, the rows from top to bottom; only that of 32 has an alpha, which is premultiplied. Copies
/// refer to the same pixels. An empty one draws nothing.
class DIBSection {
  public:
    /// A black picture, transparent with 32 bits; empty when that size cannot be had.
    void Create(SIZE size, int bitsPerPixel = 32);
    /// False, and nothing changes, when the bytes are no PNG picture.
    bool CreateFromPNG(std::span<const std::byte> bytes, int bitsPerPixel = 32);
    /// Takes the picture over, reduced to the colours of that depth. False, and nothing changes,
    /// when there is none.
    bool SetBitmap(Bitmap picture, int bitsPerPixel = 32, std::span<const COLORREF> palette = {});
    /// Replaces the first entries of the colour table, and so the colours of the pixels that show
    /// them. Pictures of more than 8 bits have no table, and no screen needs a palette.
    void SetPalette(std::span<const COLORREF> palette);
    void Reset() { *this = {}; }

    explicit operator bool() const { return bool(bitmap_); }
    const Bitmap& bitmap() const { return bitmap_; }
    SIZE size() const { return bitmap_.size(); }
    int bitsPerPixel() const { return bitsPerPixel_; }

    /// A row of pixels, of which a fine screen has more than units; empty when there is no such
    /// row.
    std::span<DWORD> GetRowPtr(int y) const { return bitmap_.row(y); }
    /// In units, as windows count. Transparent outside the picture.
    ARGB GetPixel(POINT at) const;
    /// Paints into the picture for as long as it lives.
    MemoryDC GetMemoryDC() const { return MemoryDC(bitmap_); }

    // Draw() and StretchDraw() cover what is there, whatever the alpha.
    bool Draw(DC& dc, POINT at) const;
    bool StretchDraw(DC& dc, const RECT& target) const;
    bool AlphaDraw(DC& dc, const RECT& target, BYTE alpha = 255) const;
    /// Leaves out the pixels of the key colour, or without one those like the top-left pixel.
    bool TransparentDraw(DC& dc, POINT at, std::optional<COLORREF> key = std::nullopt) const;
    /// A copy in which these pixels are transparent and all others opaque.
    DIBSection keyedOut(std::optional<COLORREF> key = std::nullopt) const;

    /// Gives every pixel the colour or, when `relative`, shifts the pixels by the colour's distance
    /// from the middle grey, so that light and shadow stay. That leaves out pixels with a channel
    /// of 0, coloured ones with 24 bits, and half transparent ones unless `includePartial`.
    /// Pictures of fewer than 24 bits stay as they are.
    void Colorize(COLORREF color, bool relative, bool includePartial = false);

    /// Where the picture shows something: by its alpha, else everywhere but between the key colour
    /// (without one that of the top-left pixel) and that plus the tolerance. A size stretches the
    /// region's bounds to it.
    Region CreateRegion(bool useAlpha, std::optional<SIZE> fittedTo = std::nullopt,
                        std::optional<COLORREF> key = std::nullopt,
                        COLORREF tolerance = 0x101010) const;

  private:
    Bitmap bitmap_;
    int bitsPerPixel_ = 32;
    std::vector<COLORREF> colorTable_;
};

/// Stretched so that its bounds have that size.
Region fitted(const Region& region, SIZE size);

}  // namespace tovan::launcher
