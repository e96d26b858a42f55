#pragma once

#include "launcher/controls/button.h"
#include "platform/menus/menu.h"

namespace tovan::launcher {

/// A button whose picture keeps its own size, with the text beside it. Only what the picture covers
/// feels the mouse, unless the skin says otherwise.
class TovanIconButton : public TovanButton {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    void DrawState(DC& dc, ButtonState state) override;
    virtual void DrawLabel(DC& dc, ButtonState state);
    void Relayout(const DC& dc) override;
    RECT LayoutText(const DC& dc) const override;
    RECT LayoutImage() const;

    bool createRegion_ = true;

  private:
    unsigned labelFormat() const;

    ButtonAttributes::Side imageAlign_ = ButtonAttributes::Side::center;
};

/// An icon button that is checked or not; a click or the space bar changes that.
class TovanCheckBox : public TovanIconButton {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;

    void SetCheck(bool checked);
    bool GetCheck() const { return checked_; }
    void ToggleCheck() { SetCheck(!checked_); }
    bool IsPressed() const { return pressed(); }
    /// Reserved for derived classes.
    virtual void reserved(LPARAM, LPARAM, LPARAM) {}

  protected:
    void CopyState(const XMLControlImpl& other) override;
    const MessageMap& messages() const override;
    ButtonState GetLastState() const override { return ButtonState::glowCheck; }
    ButtonState GetStateRendering() const override;
    void DrawLabel(DC& dc, ButtonState state) override;
    void PostClick() override;
    void PostPopupClick() override { PostClick(); }

  private:
    Answer OnChar(char16_t character);
    Answer OnEnable();

    bool checked_ = false;
};

/// An icon button with a menu, which its child "popup.menu" opens, or Alt+Down.
class TovanIconMenuButton : public TovanIconButton {
  public:
    /// The command of that child.
    static constexpr int kOpenMenu = 8510;
    /// To the parent, before the menu opens: wParam points to its HMENU, which may be replaced, and
    /// lParam is the number of the resource.
    static constexpr UINT kMenuOpening = WM_USER + 555;

    void ReadAttributes(const XMLAttributeParser& attributes) override;
    XMLWindow* AddChildFromNode(const XMLNode& node, int id) override;

  protected:
    const MessageMap& messages() const override;

  private:
    void OnOpenMenu();
    Answer OnEnable(bool enabled);
    Answer OnSysKeyDown(int key);

    int menuId_ = 0;
};

}  // namespace tovan::launcher
