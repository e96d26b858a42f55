#pragma once

#include "launcher/skin/xml_window_impl.h"

namespace tovan::launcher {

/// A control of the system, or of any other window class, with a place in the skin.
///
/// By itself it subclasses the window of a "control" element. A derived class makes its own window:
/// its windowClass() is a superclass() of the system's.
class XMLControl : public XMLWindowImpl {
  public:
    ~XMLControl() override;

    void Attach(const XMLNode& node, XMLWindow& parent) override;
    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    const MessageMap& messages() const override;
    /// A class of the system under a name of its own.
    static WNDCLASSEX superclass(std::u16string name, std::u16string_view extended);

    LRESULT OnCreate();

  private:
    /// Gives the window its text, its font and its children.
    void furnish();
    Font font() const;

    void OnEnable();
    Answer OnCtlColor(DC& dc, HWND control);
    Answer OnCustomDraw(NMCUSTOMDRAW& draw);
    Answer OnEraseBkgnd(DC& dc);
    Answer OnKeyDown(int key, LPARAM details);

    std::u16string text_;
    /// The skin shows through where the control paints nothing.
    bool transparent_ = true;
};

}  // namespace tovan::launcher
