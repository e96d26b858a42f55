#pragma once

#include "platform/drawing/dc.h"
#include "platform/window/window_object.h"

namespace tovan::launcher {

/// A few words that lie over an empty list.
class CPopupTip : public CWindowImpl {
  public:
    /// Hidden at first.
    bool Create(HWND parent);
    void SetText(std::u16string_view text);
    void setFont(const Font& font);
    void setTextColor(COLORREF color) { color_ = color; }
    void setGround(COLORREF color) { ground_ = color; }
    /// In front of its siblings, and as high as its text needs.
    void place(POINT at, int width);

  private:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override { return WS_CHILD | WS_CLIPSIBLINGS; }

    void OnPaint();
    bool OnEraseBkgnd() { return true; }

    Font font_ = Font::system();
    COLORREF color_ = 0;
    COLORREF ground_ = GetSysColor(SysColor::window);
};

}  // namespace tovan::launcher
