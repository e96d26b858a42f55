#pragma once

#include <optional>
#include <span>
#include <string>

#include "platform/controls/control_styles.h"
#include "platform/controls/request.h"
#include "platform/drawing/image_list.h"
#include "platform/window/window_object.h"

/// The class "ToolbarWindow32": a row of buttons with images, texts or both. A button tells the
/// parent by WM_COMMAND that it was pressed.
namespace tovan {

/// What a button of a toolbar is.
enum ToolButtonStyle : UINT {
    TBSTYLE_BUTTON = 0x00,
    /// A space as wide as the image's number says.
    TBSTYLE_SEP = 0x01,
    /// Stays down until it is pressed again.
    TBSTYLE_CHECK = 0x02,
    /// With TBSTYLE_CHECK: comes up when a neighbour is pressed.
    TBSTYLE_GROUP = 0x04,
    /// Has an arrow beside it that opens something (TBN_DROPDOWN).
    TBSTYLE_DROPDOWN = 0x08,
    /// As wide as its text needs, not as wide as the others.
    TBSTYLE_AUTOSIZE = 0x10,
    /// Shows its text where only some do (TBSTYLE_EX_MIXEDBUTTONS).
    BTNS_SHOWTEXT = 0x40,
    /// The whole button opens something.
    BTNS_WHOLEDROPDOWN = 0x80,
};

enum ToolButtonState : UINT {
    TBSTATE_CHECKED = 0x01,
    TBSTATE_PRESSED = 0x02,
    TBSTATE_ENABLED = 0x04,
    TBSTATE_HIDDEN = 0x08,
};

/// In a toolbar with TBSTYLE_LIST, buttons show their texts only with BTNS_SHOWTEXT.
inline constexpr DWORD TBSTYLE_EX_MIXEDBUTTONS = 0x0008;

inline constexpr int I_IMAGENONE = -2;

struct TBBUTTON {
    int image = I_IMAGENONE;
    int command = 0;
    UINT state = TBSTATE_ENABLED;
    UINT style = TBSTYLE_BUTTON;
    LPARAM param = 0;
    /// With "&" before the letter that presses it.
    std::u16string text = {};
};

struct NMTOOLBAR : NMHDR {
    int command = 0;
    /// The button, in the toolbar's client coordinates.
    RECT rect;
};
/// Something is to open below the button, which stays down until the answer.
inline constexpr NotifyCode<NMTOOLBAR> TBN_DROPDOWN{-710};

/// The user wants to change the toolbar; answered by those who let them.
inline constexpr UINT TB_CUSTOMIZE = WM_USER + 27;

inline constexpr Request<void(int, UINT, bool)> TB_SETSTATEBIT{WM_USER + 17};
inline constexpr Request<const TBBUTTON*(int)> TB_GETBUTTON{WM_USER + 23};
inline constexpr Request<int()> TB_BUTTONCOUNT{WM_USER + 24};
inline constexpr Request<int(int)> TB_COMMANDTOINDEX{WM_USER + 25};
inline constexpr Request<void(int, const TBBUTTON&)> TB_INSERTBUTTON{WM_USER + 67};
inline constexpr Request<void(int)> TB_DELETEBUTTON{WM_USER + 22};
inline constexpr Request<RECT(int)> TB_GETITEMRECT{WM_USER + 29};
inline constexpr Request<int(POINT)> TB_HITTEST{WM_USER + 69};
inline constexpr Request<int()> TB_GETHOTITEM{WM_USER + 71};
inline constexpr Request<void(int)> TB_SETHOTITEM{WM_USER + 72};
inline constexpr Request<SIZE()> TB_GETBUTTONSIZE{WM_USER + 58};
inline constexpr Request<void(SIZE)> TB_SETBUTTONSIZE{WM_USER + 31};
inline constexpr Request<void(int, int)> TB_SETBUTTONWIDTH{WM_USER + 59};
inline constexpr Request<void(SIZE)> TB_SETBITMAPSIZE{WM_USER + 32};
inline constexpr Request<void()> TB_AUTOSIZE{WM_USER + 33};
inline constexpr Request<int()> TB_GETTEXTROWS{WM_USER + 61};
inline constexpr Request<void(int)> TB_SETMAXTEXTROWS{WM_USER + 60};
inline constexpr Request<void(DWORD)> TB_SETEXTENDEDSTYLE{WM_USER + 84};

enum class ToolImages { normal, hot, disabled };
inline constexpr Request<void(ToolImages, const ImageList&)> TB_SETIMAGELIST{WM_USER + 48};

/// A window of the class, for its owner. Buttons are named by their place or by their command.
class Toolbar : public CWindow {
  public:
    using CWindow::CWindow;

    // Buttons
    int buttonCount() const { return ask(window_, TB_BUTTONCOUNT); }
    void addButton(const TBBUTTON& button) const { insertButton(-1, button); }
    /// -1 puts it at the end.
    void insertButton(int index, const TBBUTTON& button) const {
        ask(window_, TB_INSERTBUTTON, index, button);
    }
    void deleteButton(int index) const { ask(window_, TB_DELETEBUTTON, index); }
    /// Nothing for a place without a button.
    std::optional<TBBUTTON> button(int index) const {
        const TBBUTTON* button = ask(window_, TB_GETBUTTON, index);
        return button ? std::optional(*button) : std::nullopt;
    }
    int indexOf(int command) const { return ask(window_, TB_COMMANDTOINDEX, command); }

    // States
    void enableButton(int command, bool enable = true) const {
        ask(window_, TB_SETSTATEBIT, command, TBSTATE_ENABLED, enable);
    }
    void checkButton(int command, bool check = true) const {
        ask(window_, TB_SETSTATEBIT, command, TBSTATE_CHECKED, check);
    }
    /// Holds it down, as while something that it has opened is there.
    void pressButton(int command, bool press = true) const {
        ask(window_, TB_SETSTATEBIT, command, TBSTATE_PRESSED, press);
    }
    void hideButton(int command, bool hide = true) const {
        ask(window_, TB_SETSTATEBIT, command, TBSTATE_HIDDEN, hide);
    }
    /// The button under the mouse, or the one that the keyboard works on.
    int hotItem() const { return ask(window_, TB_GETHOTITEM); }
    void setHotItem(int index) const { ask(window_, TB_SETHOTITEM, index); }

    // Places, in client coordinates
    RECT itemRect(int index) const { return ask(window_, TB_GETITEMRECT, index); }
    /// The button at a point, or -1.
    int hitTest(POINT point) const { return ask(window_, TB_HITTEST, point); }

    // Look
    void setImageList(const ImageList& images, ToolImages which = ToolImages::normal) const {
        ask(window_, TB_SETIMAGELIST, which, images);
    }
    SIZE buttonSize() const { return ask(window_, TB_GETBUTTONSIZE); }
    /// Of buttons that show no text; texts may make them larger.
    void setButtonSize(SIZE size) const { ask(window_, TB_SETBUTTONSIZE, size); }
    /// Limits; a maximum of 0 is none.
    void setButtonWidth(int least, int most) const { ask(window_, TB_SETBUTTONWIDTH, least, most); }
    /// The room for an image while there is no list of images.
    void setBitmapSize(SIZE size) const { ask(window_, TB_SETBITMAPSIZE, size); }
    /// Makes the toolbar as large as its buttons.
    void autoSize() const { ask(window_, TB_AUTOSIZE); }
    int textRows() const { return ask(window_, TB_GETTEXTROWS); }
    /// 0 hides the texts.
    void setMaxTextRows(int rows) const { ask(window_, TB_SETMAXTEXTROWS, rows); }
    void setExtendedStyle(DWORD style) const { ask(window_, TB_SETEXTENDEDSTYLE, style); }
};

}  // namespace tovan
