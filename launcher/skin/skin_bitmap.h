#pragma once

#include <optional>

#include "launcher/foundation/ref_ptr.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/skin_ui_object.h"

namespace tovan {

class XMLWindow;

/// An "image" in a skinned window: a picture of the skin with a place of its own.
class SkinBitmap : public SkinUIObject {
  public:
    explicit SkinBitmap(XMLWindow* owner = nullptr, ref_ptr<BitmapElement> element = nullptr);

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// The picture's own size.
    RECT GetRect() const override;
    SkinUIObject* FindWindowByName(std::u16string_view name) override;

    /// Draws at its place in the owner, or into the given rectangle.
    void Draw(DC& dc, std::optional<RECT> target = std::nullopt);
    const ref_ptr<BitmapElement>& element() const { return element_; }
    int zorder() const { return zorder_; }

  private:
    XMLWindow* owner_;
    ref_ptr<BitmapElement> element_;
    int zorder_ = 0;
};

}  // namespace tovan
