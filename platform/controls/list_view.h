#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/controls/control_styles.h"
#include "platform/controls/header.h"
#include "platform/controls/text_on_demand.h"
#include "platform/drawing/image_list.h"

/// The class "SysListView32": rows in columns, with titles, icons and check boxes. It stays quick
/// with a hundred thousand rows, and better still when texts are left to the owner
/// (LPSTR_TEXTCALLBACK), who is asked only for what is seen.
namespace tovan {

/// Styles beyond those of the window.
enum ListViewExtra : DWORD {
    LVS_EX_CHECKBOXES = 0x0004,
    /// Rows are always chosen as a whole.
    LVS_EX_FULLROWSELECT = 0x0020,
    /// Rows look like links: the mouse is a hand over them.
    LVS_EX_ONECLICKACTIVATE = 0x0040,
    LVS_EX_UNDERLINEHOT = 0x0800,
    /// Each row is a tile with the texts of all columns below each other. As many stand side by
    /// side as the width of the first column allows. Goes with LVS_NOCOLUMNHEADER.
    LVS_EX_TILES = 0x00100000,
    /// What is dropped lands before a row, not in it, so a line above it says where.
    LVS_EX_DROPSBETWEEN = 0x01000000,
};

enum ItemState : UINT {
    LVIS_FOCUSED = 0x0001,
    LVIS_SELECTED = 0x0002,
    LVIS_DROPHILITED = 0x0008,
    /// Something will land behind the row; only for LVS_EX_DROPSBETWEEN.
    LVIS_DROPBEHIND = 0x0010,
    /// The check box: 1 unchecked, 2 checked.
    LVIS_STATEIMAGEMASK = 0xF000,
    LVNI_FOCUSED = LVIS_FOCUSED,
    LVNI_SELECTED = LVIS_SELECTED,
};
constexpr UINT INDEXTOSTATEIMAGEMASK(UINT index) {
    return index << 12;
}

/// The owner supplies the image whenever it is needed.
inline constexpr int I_IMAGECALLBACK = -1;

/// What is to be set of a row, or of one cell of it.
struct LVITEM {
    /// When a row is inserted, -1 puts it at the end.
    int item = -1;
    int subItem = 0;
    std::optional<std::u16string_view> text;
    std::optional<int> image;
    std::optional<LPARAM> param;
    /// In widths of an icon.
    std::optional<int> indent;
    /// Of the cell's text, as long as the row is not selected.
    std::optional<COLORREF> color;
    UINT state = 0;
    UINT stateMask = 0;
};

using LVCOLUMN = HDITEM;
inline constexpr unsigned LVCFMT_LEFT = HDF_LEFT;
inline constexpr unsigned LVCFMT_RIGHT = HDF_RIGHT;
inline constexpr unsigned LVCFMT_PATHS = HDF_PATHS;
/// Widths that fit the texts of the column, or its title too.
inline constexpr int LVSCW_AUTOSIZE_USEHEADER = -2;

enum ItemPart : int { LVIR_BOUNDS = 0, LVIR_ICON = 1, LVIR_LABEL = 2 };

enum ItemHit : UINT {
    LVHT_NOWHERE = 0x1,
    LVHT_ONITEMICON = 0x2,
    LVHT_ONITEMLABEL = 0x4,
    LVHT_ONITEMSTATEICON = 0x8,
};
struct LVHITTESTINFO {
    int item = -1;
    int subItem = -1;
    UINT flags = LVHT_NOWHERE;
};

// Notifications

struct NMLISTVIEW : NMHDR {
    int item = -1;
    int subItem = -1;
    UINT newState = 0;
    UINT oldState = 0;
    POINT at;
    LPARAM param = 0;
};
/// NM_CLICK and its kin as lists send them. No item: beside the rows.
inline constexpr NotifyCode<NMLISTVIEW> LVN_CLICK{NM_CLICK};
inline constexpr NotifyCode<NMLISTVIEW> LVN_DBLCLK{NM_DBLCLK};
inline constexpr NotifyCode<NMLISTVIEW> LVN_RCLICK{NM_RCLICK};
/// One of the item's states has changed.
inline constexpr NotifyCode<NMLISTVIEW> LVN_ITEMCHANGED{-101};
/// The title of the column `subItem` was clicked.
inline constexpr NotifyCode<NMLISTVIEW> LVN_COLUMNCLICK{-108};
/// The mouse pulls at the selected rows.
inline constexpr NotifyCode<NMLISTVIEW> LVN_BEGINDRAG{-109};

struct NMLVKEYDOWN : NMHDR {
    int key = 0;
};
/// A key that the owner answers with anything but 0 is dealt with.
inline constexpr NotifyCode<NMLVKEYDOWN> LVN_KEYDOWN{-155};

enum DisplayMask : UINT { LVIF_TEXT = 1, LVIF_IMAGE = 2 };
struct NMLVDISPINFO : NMHDR {
    int item = -1;
    int subItem = 0;
    LPARAM param = 0;
    /// What the owner is asked for.
    UINT mask = 0;
    std::u16string text;
    int image = 0;
};
inline constexpr NotifyCode<NMLVDISPINFO> LVN_GETDISPINFO{-177};

struct NMLVLABELEDIT : NMHDR {
    int item = -1;
    LPARAM param = 0;
    /// What the user wrote; nothing when they took it back.
    std::optional<std::u16string> text;
    /// How many of its letters are selected at first. The owner may lower that as editing begins.
    std::size_t selected = std::u16string::npos;
};
/// TRUE refuses the editing.
inline constexpr NotifyCode<NMLVLABELEDIT> LVN_BEGINLABELEDIT{-175};
/// TRUE makes the text the row's.
inline constexpr NotifyCode<NMLVLABELEDIT> LVN_ENDLABELEDIT{-176};

// Requests

/// Negative, 0 or positive, by the data of two items.
using ItemComparison = std::function<int(LPARAM, LPARAM)>;

inline constexpr Request<void(COLORREF)> LVM_SETBKCOLOR{0x1001};
inline constexpr Request<void(const ImageList&)> LVM_SETIMAGELIST{0x1003};
inline constexpr Request<int()> LVM_GETITEMCOUNT{0x1004};
inline constexpr Request<bool(int)> LVM_DELETEITEM{0x1008};
inline constexpr Request<void()> LVM_DELETEALLITEMS{0x1009};
inline constexpr Request<int(int, UINT)> LVM_GETNEXTITEM{0x100C};
inline constexpr Request<std::optional<RECT>(int, int, ItemPart)> LVM_GETSUBITEMRECT{0x1038};
inline constexpr Request<LVHITTESTINFO(POINT)> LVM_HITTEST{0x1012};
inline constexpr Request<void(int)> LVM_ENSUREVISIBLE{0x1013};
inline constexpr Request<void(int, int)> LVM_REDRAWITEMS{0x1015};
inline constexpr Request<void(int)> LVM_DELETECOLUMN{0x101C};
inline constexpr Request<void(int, int)> LVM_SETCOLUMNWIDTH{0x101E};
inline constexpr Request<HWND()> LVM_GETHEADER{0x101F};
inline constexpr Request<void(int, UINT, UINT)> LVM_SETITEMSTATE{0x102B};
inline constexpr Request<UINT(int)> LVM_GETITEMSTATE{0x102C};
inline constexpr Request<void(const ItemComparison&)> LVM_SORTITEMS{0x1030};
inline constexpr Request<int()> LVM_GETSELECTEDCOUNT{0x1032};
inline constexpr Request<SIZE()> LVM_GETITEMSPACING{0x1033};
inline constexpr Request<DWORD(DWORD, DWORD)> LVM_SETEXTENDEDLISTVIEWSTYLE{0x1036};
inline constexpr Request<int()> LVM_GETSELECTIONMARK{0x1042};
inline constexpr Request<void(int)> LVM_SETSELECTIONMARK{0x1043};
inline constexpr Request<bool(const LVITEM&)> LVM_SETITEM{0x104C};
inline constexpr Request<int(const LVITEM&)> LVM_INSERTITEM{0x104D};
inline constexpr Request<int(LPARAM)> LVM_FINDITEM{0x1053};
inline constexpr Request<void(int, const LVCOLUMN&)> LVM_SETCOLUMN{0x1060};
inline constexpr Request<int(int, const LVCOLUMN&)> LVM_INSERTCOLUMN{0x1061};
inline constexpr Request<std::u16string(int, int)> LVM_GETITEMTEXT{0x1073};
inline constexpr Request<HWND(int)> LVM_EDITLABEL{0x1076};
inline constexpr Request<NMLVLABELEDIT()> LVM_GETLABELEDIT{0x10F2};
inline constexpr Request<LPARAM(int)> LVM_GETITEMPARAM{0x10F0};
inline constexpr Request<void(int)> LVM_SETITEMHEIGHT{0x10F1};
inline constexpr Request<void(int, int, int, int)> LVM_REPLACEITEMS{0x10F8};

/// A window of the class, for its owner. Rows and columns count from 0; a row that does not exist
/// is -1, and asking about one gives an empty answer.
class ListView : public CWindow {
  public:
    using CWindow::CWindow;

    // Look
    DWORD setExtendedStyle(DWORD mask, DWORD style) const {
        return ask(window_, LVM_SETEXTENDEDLISTVIEWSTYLE, mask, style);
    }
    void setBkColor(COLORREF color) const { ask(window_, LVM_SETBKCOLOR, color); }
    void setImageList(const ImageList& icons) const { ask(window_, LVM_SETIMAGELIST, icons); }
    /// 0 lets the font and the icons decide.
    void setItemHeight(int height) const { ask(window_, LVM_SETITEMHEIGHT, height); }
    SIZE itemSpacing() const { return ask(window_, LVM_GETITEMSPACING); }

    // Columns
    Header header() const { return Header(ask(window_, LVM_GETHEADER)); }
    /// Returns the column's place. The cells of later columns move along.
    int insertColumn(int index, const LVCOLUMN& column) const {
        return ask(window_, LVM_INSERTCOLUMN, index, column);
    }
    void setColumn(int index, const LVCOLUMN& column) const {
        ask(window_, LVM_SETCOLUMN, index, column);
    }
    void setColumnWidth(int index, int width) const {
        ask(window_, LVM_SETCOLUMNWIDTH, index, width);
    }
    void deleteColumn(int index) const { ask(window_, LVM_DELETECOLUMN, index); }

    // Items
    int itemCount() const { return ask(window_, LVM_GETITEMCOUNT); }
    /// Returns the row.
    int insertItem(const LVITEM& item) const { return ask(window_, LVM_INSERTITEM, item); }
    bool setItem(const LVITEM& item) const { return ask(window_, LVM_SETITEM, item); }
    /// Puts `added` rows in the place of `removed`, all in one step and without a notification.
    /// Their image and all their texts are left to the owner.
    void replaceItems(int first, int removed, int added, int indent = 0) const {
        ask(window_, LVM_REPLACEITEMS, first, removed, added, indent);
    }
    bool deleteItem(int item) const { return ask(window_, LVM_DELETEITEM, item); }
    void deleteAllItems() const { ask(window_, LVM_DELETEALLITEMS); }
    std::u16string itemText(int item, int subItem = 0) const {
        return ask(window_, LVM_GETITEMTEXT, item, subItem);
    }
    LPARAM itemParam(int item) const { return ask(window_, LVM_GETITEMPARAM, item); }
    int findItem(LPARAM param) const { return ask(window_, LVM_FINDITEM, param); }
    /// Equal items keep their order.
    void sortItems(const ItemComparison& compare) const { ask(window_, LVM_SORTITEMS, compare); }
    void redrawItems(int first, int last) const { ask(window_, LVM_REDRAWITEMS, first, last); }
    /// Returns the text field; none when the owner refuses.
    HWND editLabel(int item) const { return ask(window_, LVM_EDITLABEL, item); }
    /// The row whose text is being edited, and what it would get now.
    NMLVLABELEDIT labelEdit() const { return ask(window_, LVM_GETLABELEDIT); }

    // States
    /// The next row behind `after` that is in all these states.
    int nextItem(int after, UINT states) const {
        return ask(window_, LVM_GETNEXTITEM, after, states);
    }
    UINT itemState(int item, UINT mask) const {
        return ask(window_, LVM_GETITEMSTATE, item) & mask;
    }
    /// -1 means all items.
    void setItemState(int item, UINT state, UINT mask) const {
        ask(window_, LVM_SETITEMSTATE, item, state, mask);
    }
    bool checked(int item) const {
        return itemState(item, LVIS_STATEIMAGEMASK) == INDEXTOSTATEIMAGEMASK(2);
    }
    void check(int item, bool checked = true) const {
        setItemState(item, INDEXTOSTATEIMAGEMASK(checked ? 2 : 1), LVIS_STATEIMAGEMASK);
    }
    int selectedCount() const { return ask(window_, LVM_GETSELECTEDCOUNT); }
    /// Where a selection with Shift begins.
    int selectionMark() const { return ask(window_, LVM_GETSELECTIONMARK); }
    void setSelectionMark(int item) const { ask(window_, LVM_SETSELECTIONMARK, item); }

    // Places, in client coordinates
    LVHITTESTINFO hitTest(POINT point) const { return ask(window_, LVM_HITTEST, point); }
    std::optional<RECT> itemRect(int item, ItemPart part) const {
        return subItemRect(item, 0, part);
    }
    std::optional<RECT> subItemRect(int item, int subItem, ItemPart part) const {
        return ask(window_, LVM_GETSUBITEMRECT, item, subItem, part);
    }
    void ensureVisible(int item) const { ask(window_, LVM_ENSUREVISIBLE, item); }
};

}  // namespace tovan
