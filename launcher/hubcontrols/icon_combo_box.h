#pragma once

#include "launcher/controls/control.h"
#include "platform/controls/combo_box.h"

namespace tovan::launcher {

class BitmapElement;

/// A drop-down list whose closed field lets the skin show through. With fewer than two items it is
/// a label, and doesn't open.
class IconComboBox : public XMLControlImpl {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;

    ComboBox items() const { return ComboBox(hwnd()); }
    /// What the icon takes of the field's right end.
    int GetIconAreaWidth() const;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override;
    bool startsVisible() const override { return XMLWindowImpl::startsVisible(); }

    /// The selected text as the field shows it in that width. The DC has the field's font.
    virtual std::u16string fitText(const DC&, std::u16string text, LONG) const { return text; }

    const Font& fieldFont() const { return font_; }
    COLORREF textColor() const { return textColor_; }

    LRESULT OnCreate();

  private:
    bool offersChoice() const { return items().count() > 1; }
    void paintFrame(DC& dc);
    LONG textInset() const;
    RECT iconPlace(const RECT& text) const;

    Answer OnWindowPosChanging(WINDOWPOS& next);
    LRESULT OnItemsChanged();
    Answer OnLButtonDown();
    Answer OnKeyDown(int key, LPARAM details);
    Answer OnSysKeyDown(int key, LPARAM details);
    Answer OnMouseMove();
    Answer OnMouseLeave();
    LRESULT OnCtlColorListBox(const MSG& question);

    ref_ptr<BitmapElement> icon_;
    Font font_;
    Font fontDropDown_;
    /// Without it the icon stands in the middle of the height.
    std::optional<int> iconPadTop_;
    int iconPadRight_ = 0;
    int iconPadLeft_ = 0;
    bool noBorder_ = false;
    bool iconNextToText_ = false;
    COLORREF textColor_ = 0;
    /// The frame's, which lets the ground through.
    std::optional<ARGB> highlightColor_;
    unsigned textAlign_ = DT_CENTER;
    bool hot_ = false;
};

}  // namespace tovan::launcher
