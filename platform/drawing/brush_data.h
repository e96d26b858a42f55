#pragma once

#include <variant>

#include "platform/drawing/brush.h"

namespace tovan {

class BrushData : public Numbered<BrushData> {
  public:
    /// Nothing, a colour, a colour of the system, or a tile.
    using Fill = std::variant<std::monostate, COLORREF, SysColor, Bitmap>;

    explicit BrushData(Fill what) : fill(std::move(what)) {}

    /// Null when it is no pattern.
    const Bitmap* pattern() const { return std::get_if<Bitmap>(&fill); }
    /// Of a brush with one colour.
    COLORREF color() const {
        const auto* system = std::get_if<SysColor>(&fill);
        return system ? GetSysColor(*system) : std::get<COLORREF>(fill);
    }

    const Fill fill;
};

}  // namespace tovan
