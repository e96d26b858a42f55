#pragma once

#include <cstddef>
#include <span>
#include <string_view>
#include <vector>

#include "platform/base/geometry.h"
#include "platform/base/handle.h"
#include "platform/drawing/color.h"
#include "platform/drawing/region.h"

namespace tovan {

struct PngPicture;
class BitmapData;
using HBITMAP = Handle<BitmapData>;
extern template class Counted<BitmapData>;

/// A picture in memory that can be painted into and whose pixels can be read and written: 32 bits,
/// premultiplied alpha. Copies of a Bitmap refer to the same pixels.
class Bitmap : public Counted<BitmapData> {
  public:
    using Counted::Counted;

    /// An empty (black, transparent) picture with a pixel for each unit. No bitmap when the size is
    /// not positive or too large to be held.
    static Bitmap create(SIZE size) { return create(size, 1); }
    /// The same for what is painted to be shown: it has as many pixels as the screen has there.
    static Bitmap createForScreen(SIZE size);
    static Bitmap create(SIZE size, double scale);
    /// The same picture, a pixel for each unit. None when it is too large.
    explicit Bitmap(PngPicture picture);
    /// From the content of a picture file. None when it is damaged or too large. Drawings (SVG)
    /// have as many pixels as the screen.
    static Bitmap decode(std::span<const std::byte> file);

    /// In units, as all of drawing counts.
    SIZE size() const;
    /// Pixels to a unit.
    double scale() const;

    SIZE pixelSize() const;
    /// Blue, green, red, alpha; rows from top to bottom without gaps.
    std::span<DWORD> pixels() const;
    /// Empty for a row that is not there.
    std::span<DWORD> row(int y) const;

    /// Where the picture is not wholly transparent.
    Region opaqueRegion() const;
    /// Where no channel lies between that of the key and as much more as the tolerance allows.
    Region regionWithout(COLORREF key, COLORREF tolerance = 0x101010) const;

    /// The picture as the content of a PNG file; empty when that fails.
    std::vector<std::byte> encodePng() const;
    /// Writes the picture as a PNG file; false when that fails.
    bool save(std::u16string_view path) const;
};

}  // namespace tovan
