#pragma once

#include "launcher/skin/skin_element.h"
#include "platform/drawing/color.h"

namespace tovan::launcher {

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
