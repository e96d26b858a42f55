#pragma once

#include "launcher/skin/xml_window.h"

namespace tovan {

/// A control of the system, or of any other window class, with a place in the skin.
class XMLControl : public XMLWindow {
  public:
    ~XMLControl() override;

    bool CreateFromXML(const XMLNode& node, XMLWindow& parent, int id) override;
    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    const MessageMap& messages() const override;

  private:
    Font fontFor(const XMLAttributeParser& attributes) const;

    Answer OnAskForGround(DC& dc, HWND control);
    Answer OnCustomDraw(NMCUSTOMDRAW& draw);
    Answer OnErase(DC& dc);
    Answer OnKeyDown(int key, LPARAM details);

    std::u16string text_;
    /// The skin shows through where the control paints nothing.
    bool transparent_ = true;
};

}  // namespace tovan
