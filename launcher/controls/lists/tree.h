#pragma once

#include "launcher/controls/system_control.h"
#include "launcher/skin/font_element.h"

namespace tovan::launcher {

/// A tree of the system with the fonts, colours and pictures of the skin. For the font of the item
/// under the mouse the parent must reflect notifications.
class XMLTree : public XMLControl {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override;

  private:
    void CreateImageList(const XMLAttributeParser& attributes);
    void ApplyColors(const XMLAttributeParser& attributes);

    LRESULT OnCreate();
    LRESULT OnCustomDraw(NMCUSTOMDRAW& draw);

    ref_ptr<FontElement> hotFont_;
    DWORD treeStyles_ = 0;
};

}  // namespace tovan::launcher
