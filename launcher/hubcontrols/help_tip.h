#pragma once

#include "launcher/controls/control.h"
#include "platform/com/com_ptr.h"

namespace tovan::launcher {

/// A hint in the colours of a tool tip, such as what to do with an empty list.
class CHelpTip : public XMLControlImpl {
  public:
    /// Without a skin element; above its siblings.
    HWND Create(const RECT& place, HWND parent);

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;

    /// Also before there is a window.
    void SetText(std::u16string_view text);
    void Show(bool show);
    /// What is dropped on the hint goes to that object, as long as the window lives.
    void SetDropTarget(IUnknown* target);

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    void AdjustCreateStyle(DWORD&) override {}
    bool startsVisible() const override { return XMLWindowImpl::startsVisible(); }

  private:
    LRESULT OnCreate();
    Answer OnDestroy();
    Answer OnSetText(std::u16string_view text);

    std::u16string text_;
    Font font_;
};

}  // namespace tovan::launcher
