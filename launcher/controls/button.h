#pragma once

#include <optional>

#include "launcher/controls/control.h"
#include "launcher/skin/button_element.h"

namespace tovan::launcher {

/// The skinned push button, and the base of all others. A button of the skin gives it a picture and
/// a text colour for each state; icon and text lie on that. Each state is drawn when it is first
/// seen and kept as a picture.
///
/// A click is posted to the parent as WM_COMMAND.
class TovanButton : public XMLControlImpl {
  public:
    /// The code of a click into the part of the button that opens a menu.
    static constexpr int kPopupClick = 0x7FFF;

    static WNDCLASSEX& kind();

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// Changes the look; the font stays.
    void SetButtonElement(ref_ptr<ButtonElement> element);
    /// Shows the button as if it were held down.
    void SetPressed(bool pressed);
    void SetToolTipText(std::u16string text) override;

    void PaintBackground(DC& dc) override { DrawState(dc, shownState()); }
    void PaintDoubleBuffered(DC& dc, const RECT& area) override;

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override { return kind(); }
    void AdjustCreateStyle(DWORD&) override { tabstop_ = true; }

    int drawingState() const override { return static_cast<int>(shownState()); }

    /// The state that the button is in; it may have no look of its own.
    virtual ButtonState state() const;
    virtual bool hasLook(ButtonState state) const;
    /// The state whose look is shown.
    ButtonState shownState() const;

    virtual void DrawState(DC& dc, ButtonState state);
    virtual void DrawStateImage(DC& dc, const RECT& rect, ButtonState state);
    virtual void DrawStateText(DC& dc, const RECT& rect, ButtonState colors);
    virtual void DrawIcon(DC& dc, const RECT& rect, ButtonState state);
    virtual RECT LayoutIcon() const;
    virtual RECT LayoutText(const DC& dc) const;

    /// What a click does.
    virtual void OnClicked() { PostClick(); }
    void PostClick(int code = 0);

    const ref_ptr<ButtonElement>& look() const { return look_; }
    const std::u16string& text() const { return text_; }
    bool hot() const { return hot_; }
    bool pressed() const { return pressed_; }
    void redraw();

  private:
    enum class Side { center, left, right, top, bottom };
    static Side sideOf(std::u16string_view name);

    void readText(const XMLAttributeParser& attributes);
    void readAreas(const XMLAttributeParser& attributes);
    void updateOutline();
    void updateWidth();
    Font font() const;
    unsigned textFormat() const;

    LRESULT OnCreate();
    Answer OnSize();
    Answer OnSetText(std::u16string_view text);
    Answer OnSetCursor();
    LRESULT OnGetDialogCode() const { return DLGC_BUTTON; }
    Answer OnSetFocus();
    Answer OnKillFocus();

    void OnPress(unsigned keys, POINT at);
    void OnRelease(unsigned keys, POINT at);
    Answer OnMouseMove(unsigned keys, POINT at);
    Answer OnMouseLeave();
    void OnCaptureChanged();
    Answer OnKeyDown(int key, LPARAM details);
    Answer OnKeyUp(int key, LPARAM details);
    Answer OnChar(char16_t character);

    ref_ptr<ButtonElement> look_;
    ref_ptr<FontElement> font_;
    ref_ptr<BitmapElement> icon_;
    std::u16string text_;

    bool pressed_ = false;
    bool hot_ = false;

    /// A state without a picture still has a look of its own if it has a text colour.
    bool textOnly_ = false;
    bool hasSecondlayer_ = false;
    bool standardEdge_ = false;
    /// The text is for screen readers and is not drawn.
    bool readerOnly_ = false;
    Side textAlign_ = Side::center;
    unsigned textFlags_ = 0;
    /// What the text keeps within; -1 is the edge of the button.
    RECT textLimits_{0, 0, -1, -1};

    Side iconPlacement_ = Side::center;
    POINT iconOffset_;
    BYTE iconDisabledAlpha_ = 30;

    bool wantsFocus_ = true;
    bool tabstop_ = false;
    bool drawFocusRect_ = true;
    /// Empty for the whole button.
    RECT focusRect_;
    RECT popupRect_;
    Cursor cursor_;

    enum class Outline { rectangle, picture, alpha };
    Outline outline_ = Outline::rectangle;
    bool autoSizeWidth_ = false;
    int autoSizeWidthPadding_ = 0;
};

}  // namespace tovan::launcher
