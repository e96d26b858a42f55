#pragma once

#include "platform/controls/control_styles.h"
#include "platform/controls/item_control.h"

/// The class "LISTBOX": a list of texts, of which one can be chosen.
namespace tovan {

inline constexpr ItemRequests kListBoxRequests{
    .add = {0x0180},
    .insert = {0x0181},
    .remove = {0x0182},
    .clear = {0x0184},
    .count = {0x018B},
    .text = {0x0189},
    .find = {0x018F},
    .data = {0x0199},
    .setData = {0x019A},
    .selected = {0x0188},
    .select = {0x0186},
    .height = {0x01A1},
    .setHeight = {0x01A0},
};
inline constexpr Request<RECT(int)> LB_GETITEMRECT{0x0198};

/// Part of a combo box: what lies under the mouse is chosen, and LBN_SELCHANGE comes when the user
/// has clicked it.
inline constexpr DWORD LBS_COMBOBOX = 0x8000;

// With LBS_NOTIFY the parent hears what the user does.
inline constexpr int LBN_SELCHANGE = 1;
inline constexpr int LBN_DBLCLK = 2;
inline constexpr int LBN_SETFOCUS = 4;
inline constexpr int LBN_KILLFOCUS = 5;

/// A window of the class, for its owner.
class ListBox : public ItemWindow<kListBoxRequests> {
  public:
    using ItemWindow::ItemWindow;

    RECT itemRect(int index) const { return ask(window_, LB_GETITEMRECT, index); }
    LONG itemHeight() const { return ask(window_, kListBoxRequests.height, 0); }
    void setItemHeight(LONG height) const { ask(window_, kListBoxRequests.setHeight, 0, height); }
};

}  // namespace tovan
