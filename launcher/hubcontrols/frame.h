#pragma once

#include "launcher/controls/control.h"

namespace tovan::launcher {

/// What a frame that leaves its painting to the parent tells it.
struct NMFRAMEPAINT : NMHDR {
    DC* dc = nullptr;
};
inline constexpr NotifyCode<NMFRAMEPAINT> FN_PAINT{-1201};

/// Holds a group of controls and passes what they say on to its parent. It is sunken, or with
/// "noFrame" shows the skin.
class Frame : public XMLControlImpl {
  public:
    /// wParam: the COLORREF behind static children.
    static constexpr UINT kSetBrushColor = WM_USER + 500;
    /// wParam: whether the parent paints, see FN_PAINT.
    static constexpr UINT kSetOwnerPaint = WM_USER + 501;

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintBackground(DC& dc) override;
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    bool startsVisible() const override { return XMLWindowImpl::startsVisible(); }

  private:
    LRESULT OnCreate();
    LRESULT ForwardNotify(const MSG& message);
    void ForwardCommand(const MSG& message) { ForwardNotify(message); }
    void OnSetBrushColor(const MSG& message);
    void OnSetOwnerPaint(const MSG& message) { ownerPaint_ = message.wparam != 0; }
    void OnOwnerPaint(DC& dc);
    Answer OnCtlColor(DC& dc, HWND control);

    Brush brush_{SysColor::buttonFace};
    bool ownerPaint_ = false;
    bool noFrame_ = false;
};

}  // namespace tovan::launcher
