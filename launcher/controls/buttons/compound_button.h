#pragma once

#include <array>
#include <vector>

#include "launcher/controls/control.h"
#include "launcher/skin/bitmap_element.h"

namespace tovan::launcher {

/// One window that is several buttons. In its mask each of them is painted in a colour of its own.
/// A click posts that button's command; the Tab key goes from one to the next.
class TovanCompoundButton : public XMLControlImpl {
  public:
    /// To the parent: wParam is the command under the mouse now, or 0.
    static constexpr UINT kHotChanged = WM_USER + 100;

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    XMLWindow* CreateChildElement(std::u16string_view tag, const XMLNode& node, int id) override;
    void PaintBackground(DC& dc) override;
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;
    /// The command of the button there, or 0.
    int HitTest(POINT point);

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    bool startsVisible() const override { return XMLWindowImpl::startsVisible(); }
    int drawingState() const override;

  private:
    enum Look { kGlow, kFocus, kDown, kLooks };
    struct Area {
        COLORREF color;
        int command;
        std::array<ref_ptr<BitmapElement>, kLooks> pictures;
        RECT focusRect;
    };
    /// Which area stands out, and how.
    struct Highlight {
        std::size_t area;
        Look look;
    };

    ref_ptr<BitmapElement> readPicture(const XMLAttributeParser& attributes,
                                       std::u16string_view name) const;
    std::optional<std::size_t> areaOf(int command) const;
    std::optional<Highlight> highlight() const;
    void post(int command);
    void setHot(int command);

    Answer OnSize();
    void OnMouseMove(unsigned keys, POINT at);
    void OnMouseLeave() { setHot(0); }
    void OnLButtonDown(unsigned keys, POINT at);
    void OnLButtonUp(unsigned keys, POINT at);
    void OnCaptureChanged();
    void OnSetFocus();
    void OnKillFocus();
    Answer OnKeyDown(int key);
    LRESULT OnGetDlgCode() const { return DLGC_BUTTON | DLGC_WANTALLKEYS; }

    ref_ptr<BitmapElement> up_;
    ref_ptr<BitmapElement> mask_;
    ref_ptr<BitmapElement> disabled_;
    bool createRegion_ = false;
    std::vector<Area> areas_;
    /// The mask in the size of the window.
    Bitmap fittedMask_;

    // Commands; 0 is none.
    int hot_ = 0;
    int pressed_ = 0;
    std::size_t focusedArea_ = 0;
};

}  // namespace tovan::launcher
