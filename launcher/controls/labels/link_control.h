#pragma once

#include <vector>

#include "launcher/controls/static_text.h"

namespace tovan::launcher {

/// A label whose text has tags (markup.h). A click on any of its links posts the one command that
/// it has, as a menu would. It is enabled as long as it has a text.
class TovanLinkControl : public TovanStaticText {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void SetText(std::u16string_view text) override;
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;

  protected:
    const MessageMap& messages() const override;
    void PaintText(DC& dc, const RECT& place, COLORREF color, COLORREF shadowColor) override;

  private:
    bool isOverLink(POINT point) const;
    void setHot(bool hot);
    void follow();
    void focusChanged(int code);

    LRESULT OnCreate();
    LRESULT OnNcHitTest() const { return HTCLIENT; }
    bool OnSetCursor();
    void OnMouseMove(unsigned keys, POINT at);
    void OnMouseLeave() { setHot(false); }
    void OnLButtonDown();
    void OnLButtonUp(unsigned keys, POINT at);
    void OnSetFocus(HWND before);
    void OnKillFocus();
    LRESULT OnGetDlgCode(const MSG& message) const;
    Answer OnKeyDown(int key);

    int command_ = 0;
    bool linkAll_ = false;
    bool underLineLink_ = false;
    bool wantsFocus_ = false;
    bool drawFocusRect_ = false;
    int accelKey_ = 0;

    bool hot_ = false;
    /// As they were last painted.
    std::vector<RECT> links_;
};

}  // namespace tovan::launcher
