#pragma once

#include <optional>

#include "launcher/foundation/ref_ptr.h"
#include "launcher/skin/font_element.h"
#include "launcher/skin/skin_ui_object.h"
#include "platform/drawing/dc.h"

namespace tovan {

class XMLWindow;

/// A "text" in a skinned window, drawn on its background.
class GDIPlusTextElement : public SkinUIObject {
  public:
    explicit GDIPlusTextElement(XMLWindow* owner);

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// Texts bind to their owner only.
    SkinUIObject* FindWindowByName(std::u16string_view name) override;

    void SetText(std::u16string text) { text_ = std::move(text); }
    void Draw(DC& dc);
    int zorder() const { return zorder_; }

  private:
    XMLWindow* owner_;
    std::u16string text_;
    std::optional<ARGB> color_;
    ref_ptr<FontElement> font_;
    unsigned format_ = 0;
    bool alpha_ = false;
    bool fade_ = false;
    int zorder_ = 0;
};

}  // namespace tovan
