#pragma once

#include <optional>

#include "launcher/controls/button_attributes.h"
#include "launcher/controls/control.h"
#include "launcher/skin/button_element.h"

namespace tovan::launcher {

/// The skinned push button, and the base of all others. A button of the skin gives it a picture and
/// a text colour for each state; icon and text lie on that. Each state is drawn when it is first
/// seen and cached as a picture.
///
/// A click is posted to the parent as WM_COMMAND.
class TovanButton : public XMLControlImpl {
  public:
    /// The code of a click into the part of the button that opens a menu.
    static constexpr int kPopupClick = 0x7FFF;

    /// Lets dialogs name the class "TovanPushButton".
    static WORD RegisterWindowClass() { return RegisterClassEx(kind()); }

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    /// Changes the look; the font stays.
    void SetButtonElement(ref_ptr<ButtonElement> element);
    /// Shows the button as if it were held down.
    void SetPressed(bool pressed);
    void SetToolTipText(std::u16string text) override;
    /// Whether the mouse is on the button there.
    virtual bool HitTest(POINT point) const;
    /// Whether its text is larger than the room for it.
    virtual bool isCutOff() const;

    void PaintBackground(DC& dc) override;
    void PaintDoubleBuffered(DC& dc, const RECT&) override { PaintBuffered(dc); }

  protected:
    const MessageMap& messages() const override;
    WNDCLASSEX& windowClass() const override { return kind(); }
    void AdjustCreateStyle(DWORD&) override { attributes_.tabstop = true; }
    void CopyState(const XMLControlImpl& other) override;

    // States
    /// The state that the button is in; it may have no look of its own.
    virtual ButtonState state() const;
    /// The states up to this one are rendered.
    virtual ButtonState GetLastState() const { return ButtonState::disabled; }
    bool hasLook(ButtonState state) const;
    /// The state whose rendering is shown.
    virtual ButtonState GetStateRendering() const;
    int drawingState() const override { return static_cast<int>(GetStateRendering()); }

    // Painting. The DC of the Draw and Layout functions has the button's font.
    /// The cached rendering, and the focus rectangle on it.
    virtual void PaintBuffered(DC& dc);
    virtual void DrawState(DC& dc, ButtonState state);
    /// The frame of the system's buttons, if the skin asks for it; `rect` becomes what is inside.
    virtual bool DrawStandardEdge(DC& dc, RECT& rect, ButtonState state);
    virtual void DrawStateImage(DC& dc, const RECT& rect, ButtonState state);
    /// In the text colour of `key`; the second layer is `shifted` by one pixel.
    virtual void DrawStateText(DC& dc, ButtonState key, bool shifted);
    /// That of the state, else that of the button at rest.
    ref_ptr<BitmapElement> stateImage(ButtonState state) const;
    COLORREF textColor(ButtonState key) const;

    // Layout
    /// Places icon and text, before each rendering.
    virtual void Relayout(const DC& dc);
    virtual RECT GetIconRect() const;
    virtual RECT LayoutIcon() const { return GetIconRect(); }
    virtual RECT LayoutText(const DC& dc) const;

    // Clicks
    /// What the space bar does.
    virtual void OnClicked() { PostClick(); }
    virtual void PostClick();
    virtual void PostPopupClick() { postCommand(kPopupClick); }
    /// Only that part of the window feels the mouse.
    void setHitRegion(Region region) { hitRegion_ = std::move(region); }

    const ref_ptr<ButtonElement>& look() const { return look_; }
    const ref_ptr<BitmapElement>& icon() const { return icon_; }
    const std::u16string& text() const { return text_; }
    Font font() const;
    const RECT& textRect() const { return textRect_; }
    bool hot() const { return hot_; }
    bool pressed() const { return pressed_; }
    void redraw();

    LRESULT OnCreate();
    void OnLButtonDown(unsigned keys, POINT at);
    void OnLButtonUp(unsigned keys, POINT at);

    ButtonAttributes attributes_;

  private:
    static WNDCLASSEX& kind();

    void updateOutline();
    void UpdateAutoWidth();
    void drawIcon(DC& dc, ButtonState state) const;
    void postCommand(int code);
    void TrackMouseLeave();

    Answer OnSize();
    Answer OnSetText(std::u16string_view text);
    Answer OnGetObject();
    void OnDrawItem(DRAWITEMSTRUCT& item) { PaintBuffered(*item.dc); }

    Answer OnMouseMove(unsigned keys, POINT at);
    Answer OnMouseLeave();
    void OnCaptureChanged() { SetPressed(false); }
    Answer OnSetCursor();
    void OnClick();

    LRESULT OnGetDlgCode() const { return DLGC_BUTTON; }
    Answer OnSetFocus();
    Answer OnKillFocus();
    Answer OnKeyDown(int key, LPARAM details);
    Answer OnKeyUp(int key, LPARAM details);
    Answer OnChar(char16_t character);

    ref_ptr<ButtonElement> look_;
    ref_ptr<FontElement> font_;
    ref_ptr<BitmapElement> icon_;
    std::u16string text_;

    RECT iconRect_;
    RECT textRect_;
    std::optional<Region> hitRegion_;

    bool pressed_ = false;
    bool hot_ = false;
};

}  // namespace tovan::launcher
