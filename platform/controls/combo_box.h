#pragma once

#include "platform/controls/control_styles.h"
#include "platform/controls/item_control.h"

/// The class "COMBOBOX": a field that opens a list to choose from. With CBS_DROPDOWN its text can
/// be written too.
///
/// The height that a window of the class is given is that of the open list; the field keeps its
/// own.
namespace tovan {

inline constexpr ItemRequests kComboBoxRequests{
    .add = {0x0143},
    .insert = {0x014A},
    .remove = {0x0144},
    .clear = {0x014B},
    .count = {0x0146},
    .text = {0x0148},
    .find = {0x014C},
    .data = {0x0150},
    .setData = {0x0151},
    .selected = {0x0147},
    .select = {0x014E},
    .height = {0x0154},
    .setHeight = {0x0153},
};
inline constexpr Request<void(LONG)> CB_SETDROPPEDWIDTH{0x0160};
inline constexpr Request<void(bool)> CB_SHOWDROPDOWN{0x014F};
inline constexpr Request<bool()> CB_GETDROPPEDSTATE{0x0157};
/// Where the chosen item stands in the closed field.
inline constexpr Request<RECT()> CB_GETITEMRECT{0x0164};
/// The box says this to itself just before CBN_SELCHANGE, for a class that extends it: not every
/// parent reflects.
inline constexpr UINT CBM_CHOSEN = 0x0165;
/// And this once its list has closed, and what was chosen there is selected.
inline constexpr UINT CBM_CLOSED = 0x0166;

inline constexpr int CBN_SELCHANGE = 1;
inline constexpr int CBN_SETFOCUS = 3;
inline constexpr int CBN_KILLFOCUS = 4;
/// The user has changed the text of a field that can be written in.
inline constexpr int CBN_EDITCHANGE = 5;
inline constexpr int CBN_DROPDOWN = 7;
inline constexpr int CBN_CLOSEUP = 8;
inline constexpr int CBN_SELENDOK = 9;
inline constexpr int CBN_SELENDCANCEL = 10;

/// A window of the class, for its owner.
class ComboBox : public ItemWindow<kComboBoxRequests> {
  public:
    using ItemWindow::ItemWindow;

    LONG itemHeight() const { return ask(window_, kComboBoxRequests.height, 0); }
    void setItemHeight(LONG height) const { ask(window_, kComboBoxRequests.setHeight, 0, height); }
    LONG fieldHeight() const { return ask(window_, kComboBoxRequests.height, -1); }
    void setFieldHeight(LONG height) const {
        ask(window_, kComboBoxRequests.setHeight, -1, height);
    }
    /// At least the field's width.
    void setDroppedWidth(LONG width) const { ask(window_, CB_SETDROPPEDWIDTH, width); }
    void showDropDown(bool show = true) const { ask(window_, CB_SHOWDROPDOWN, show); }
    bool isDropped() const { return ask(window_, CB_GETDROPPEDSTATE); }
    RECT fieldRect() const { return ask(window_, CB_GETITEMRECT); }
};

}  // namespace tovan
