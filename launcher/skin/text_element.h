#pragma once

#include <optional>

#include "launcher/foundation/ref_ptr.h"
#include "launcher/skin/background_element.h"
#include "launcher/skin/font_element.h"
#include "platform/drawing/dc.h"

namespace tovan::launcher {

/// A "text" in a skinned window, drawn on its background.
class GDIPlusTextElement : public BackgroundElement {
  public:
    using BackgroundElement::BackgroundElement;

    void ReadAttributes(const XMLAttributeParser& attributes) override;

    void SetText(std::u16string text) { text_ = std::move(text); }
    void Draw(DC& dc);
    /// In the font and the colour that the DC has; `format` as DC::DrawText() takes it.
    void DrawTextGdi(DC& dc, const RECT& place, unsigned format) const;

  private:
    void DrawGdi(DC& dc, const RECT& place) const;
    /// Blends the text with the ground.
    void DrawGdiPlus(DC& dc, const RECT& place) const;

    std::u16string text_;
    std::optional<ARGB> color_;
    ref_ptr<FontElement> font_;
    /// As DC::DrawText takes it.
    unsigned format_ = 0;
    /// Lets the ground shine through as far as the colour says.
    bool alpha_ = false;
    /// Ends softly at the right edge.
    bool fade_ = false;
};

}  // namespace tovan::launcher
