#pragma once

#include "launcher/skin/skin_ui_object.h"
#include "platform/drawing/string_format.h"

namespace tovan::launcher {

class XMLWindow;

/// What a skinned window shows on its background, without being a window itself. It may be bound
/// to the windows around it.
class BackgroundElement : public SkinUIObject {
  public:
    explicit BackgroundElement(XMLWindow* owner);

    /// It takes the window's skin too.
    void SetOwnerWindow(XMLWindow* owner);

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    SkinUIObject* FindWindowByName(std::u16string_view name) override;

    RectF GetRectF() const { return toRectF(GetRect()); }

    /// Elements are drawn in this order, beginning with 1.
    int zorder() const { return zorder_; }

  protected:
    /// Its place in the owner as that is now.
    RECT placeInOwner();

  private:
    XMLWindow* owner_ = nullptr;
    int zorder_ = 0;
};

}  // namespace tovan::launcher
