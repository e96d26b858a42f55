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
    explicit Brush(SysColor color);
    /// Repeats the bitmap over the area.
    static Brush pattern(const Bitmap& tile);
    /// Fills nothing: what lies below shows through.
    static const Brush& null();

    bool fillsNothing() const;
};

}  // namespace tovan
