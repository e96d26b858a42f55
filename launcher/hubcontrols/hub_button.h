#pragma once

#include <map>

#include "launcher/controls/button.h"

namespace tovan::launcher {

/// A button whose look may come from its owner in the place of the skin, and that can wear a mark.
class HubTovanButton : public TovanButton {
  public:
    using Attributes = std::map<std::u16string_view, std::u16string>;

    /// Adds the element of such a button to that of a window that has not made its children yet.
    static void addElement(const XMLNode& window, const Attributes& attributes);

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// Lies in the top left corner while the button is enabled; null takes it away.
    void SetOverlayImage(ref_ptr<BitmapElement> image);

  protected:
    void PaintBuffered(DC& dc) override;

  private:
    ref_ptr<BitmapElement> overlay_;
};

}  // namespace tovan::launcher
