#pragma once

#include <optional>

#include "launcher/foundation/ref_ptr.h"
#include "launcher/skin/background_element.h"
#include "launcher/skin/bitmap_element.h"

namespace tovan::launcher {

/// An "image" in a skinned window: a picture of the skin with a place of its own.
class SkinBitmap : public BackgroundElement {
  public:
    explicit SkinBitmap(XMLWindow* owner, ref_ptr<BitmapElement> element = nullptr);

    /// Throws when the skin lacks the picture.
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// The picture's own size.
    RECT GetRect() const override;

    /// Draws at its place in the owner, or into the given rectangle.
    void Draw(DC& dc, std::optional<RECT> target = std::nullopt);
    const ref_ptr<BitmapElement>& element() const { return element_; }
    /// Null without an element.
    const DIBSection* GetDIBSection() const { return element_ ? &element_->dib() : nullptr; }
    bool HasAlpha() const { return element_ && element_->hasAlpha(); }
    bool IsStretched() const { return !element_ || element_->isStretched(); }

  private:
    ref_ptr<BitmapElement> element_;
};

}  // namespace tovan::launcher
