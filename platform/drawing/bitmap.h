#pragma once

#include <cstddef>
#include <span>
#include <string_view>

#include "platform/base/geometry.h"
#include "platform/base/handle.h"

namespace tovan {

class BitmapData;
using HBITMAP = Handle<BitmapData>;
extern template class Counted<BitmapData>;

/// A picture in memory that can be painted into and whose pixels can be read and written.
/// Copies of a Bitmap refer to the same pixels.
class Bitmap : public Counted<BitmapData> {
  public:
    using Counted::Counted;

    /// An empty (black, transparent) picture as windows are painted in: 32 bits, premultiplied
    /// alpha. No bitmap when the size is not positive or too large to be held.
    static Bitmap create(SIZE size);

    SIZE size() const;
    /// Blue, green, red, alpha; rows from top to bottom without gaps.
    std::span<DWORD> pixels() const;
    std::span<DWORD> row(int y) const;

    /// Writes the picture as a PNG file; false when that fails.
    bool save(std::u16string_view path) const;
};

}  // namespace tovan
