#pragma once

#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

/// A control of the system, or of any other window class, with a place in the skin.
class XMLControl : public XMLWindow {
  public:
    /// Of the window class that the skin names.
    XMLControl() = default;
    ~XMLControl() override;

    bool CreateFromXML(const XMLNode& node, XMLWindow& parent, int id) override;
    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    /// Always of this class.
    explicit XMLControl(std::u16string kind) : kind_(std::move(kind)) {}

    const MessageMap& messages() const override;
    DWORD defaultStyle() const override { return WS_CHILD | WS_VISIBLE; }

  private:
    Font fontFor(const XMLAttributeParser& attributes) const;

    Answer OnAskForGround(DC& dc, HWND control);
    Answer OnErase(DC& dc);
    Answer OnKeyDown(int key, LPARAM details);

    std::u16string kind_;
    std::u16string text_;
    /// The skin shows through where the control paints nothing.
    bool transparent_ = true;
};

}  // namespace tovan::launcher
