#pragma once

#include "launcher/controls/control.h"
#include "launcher/skin/bitmap_element.h"

namespace tovan::launcher {

/// Shows one picture of the skin: over the whole window as the picture says, or in the middle in
/// its own size.
class TovanStaticImage : public XMLControlImpl {
  public:
    /// Lets dialogs name the class "TovanStaticImage".
    static WORD RegisterWindowClass() { return RegisterClassEx(kind()); }

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintBackground(DC& dc) override;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override { return kind(); }
    void CopyState(const XMLControlImpl& other) override;

    ref_ptr<BitmapElement> image_;

  private:
    static WNDCLASSEX& kind();

    LRESULT OnCreate();
    LRESULT OnGetDlgCode() const { return DLGC_STATIC; }

    bool centerImage_ = false;
};

}  // namespace tovan::launcher
