#pragma once

#include <memory>

#include "launcher/controls/button.h"
#include "platform/menus/menu.h"

namespace tovan::launcher {

/// What a menu button tells its parent.
struct MenuButtonNotify : NMHDR {
    HMENU menu;
    int value = 0;
};
inline constexpr NotifyCode<MenuButtonNotify> MBN_FILL{1};
/// The answer is the chosen command, or 0.
inline constexpr NotifyCode<MenuButtonNotify> MBN_SHOW{2};
/// The value is the command.
inline constexpr NotifyCode<MenuButtonNotify> MBN_CHOSEN{3};
/// The user has typed the button's new text.
inline constexpr NotifyCode<MenuButtonNotify> MBN_EDITED{5};

/// The parent may move the text, or draw it itself.
struct MenuButtonDrawNotify : NMHDR {
    DC* dc = nullptr;
    RECT rect;
    ButtonState state = ButtonState::up;
    bool secondLayer = false;
    bool drawIt = true;
};
inline constexpr NotifyCode<MenuButtonDrawNotify> MBN_DRAWTEXT{4};

/// A button that opens a menu which its parent fills, and shows what was chosen. An editable one
/// takes a number when its focus rectangle is clicked, or by F2. The parent must reflect the click.
class MenuButton : public TovanButton {
  public:
    MenuButton();
    ~MenuButton() override;

    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    const MessageMap& messages() const override;
    void DrawState(DC& dc, ButtonState state) override;
    void DrawStateText(DC& dc, ButtonState key, bool shifted) override;
    /// Lets the user choose; returns the command, or 0.
    virtual int TrackMenu(HWND owner);

    bool fixupPrefixChars_ = false;

  private:
    class Field;

    LRESULT notify(int code, int value = 0);
    /// Nothing when the mouse has no part in the click.
    std::optional<POINT> mouse() const;
    void openMenu();
    void openField();

    Answer OnReflectedClick(int id, int code);
    LRESULT OnShowMenu() { return TrackMenu(GetParent(hwnd())); }
    Answer OnKeyDown(int key);

    bool editable_ = false;
    bool staticMenu_ = false;
    Menu menu_;
    std::unique_ptr<Field> field_;
};

/// A menu button for the installed font families. Its parent may draw the items, whose data is
/// their place in the FontList, from 1.
class FontButton : public MenuButton {
  public:
    void ReadAttributes(const XMLAttributeParser& attributes) override;

  protected:
    const MessageMap& messages() const override;

  private:
    void FillMenu(MenuButtonNotify& record);
};

}  // namespace tovan::launcher
