#pragma once

#include "platform/base/handle.h"
#include "platform/drawing/bitmap.h"
#include "platform/drawing/color.h"

namespace tovan {

class BrushData;
using HBRUSH = Handle<BrushData>;
extern template class Counted<BrushData>;

/// What areas are filled with. A window that answers a colour question with a brush keeps owning
/// it.
class Brush : public Counted<BrushData> {
  public:
    using Counted::Counted;
    explicit Brush(COLORREF color);
    /// Follows the system's colour when that changes.
    explicit Brush(SysColor color);
    /// Repeats the bitmap over the area.
    static Brush pattern(const Bitmap& tile);
    /// Every second pixel white, the others black: inverts half of an area.
    static const Brush& halftone();
    /// Fills nothing: what lies below shows through. So does no brush at all.
    static const Brush& null();

    bool fillsNothing() const;
};

}  // namespace tovan
