#pragma once

#include "launcher/skin/skin_element.h"
#include "platform/drawing/color.h"

namespace tovan::launcher {

/// As drawing with transparency takes it: the system's colours, which stand in under strong
/// contrasts, come with an alpha of 0.
constexpr ARGB drawnColor(ARGB color) {
    return color >> 24 ? color : withAlpha(withoutAlpha(color));
}

/// A colour of the skin.
class ColorElement : public SkinElement {
  public:
    /// Throws a TovanUIErr when red, green or blue is missing.
    explicit ColorElement(const XMLNode& definition);

    ARGB GetColor() const { return value_; }
    /// As windows and texts take it.
    COLORREF rgb() const { return withoutAlpha(value_); }

  private:
    ARGB value_;
};

}  // namespace tovan::launcher
