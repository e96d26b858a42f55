#pragma once

#include "platform/base/geometry.h"
#include "platform/window/procedure.h"

namespace tovan {

class DC;

/// What a control tells its parent by WM_NOTIFY begins with this; the code says what follows.
struct NMHDR {
    HWND hwndFrom;
    WPARAM idFrom = 0;
    int code = 0;
};

/// The code of a notification together with the record it comes with, so that handlers get the
/// right one.
template <class Record>
struct NotifyCode {
    int number;
    constexpr operator int() const { return number; }
};

inline constexpr NotifyCode<NMHDR> NM_CLICK{-2};
inline constexpr NotifyCode<NMHDR> NM_DBLCLK{-3};
inline constexpr NotifyCode<NMHDR> NM_RCLICK{-5};
inline constexpr NotifyCode<NMHDR> NM_SETFOCUS{-7};
inline constexpr NotifyCode<NMHDR> NM_KILLFOCUS{-8};

/// Stages of a control that draws with its owner's help.
enum DrawStage : DWORD {
    CDDS_PREPAINT = 0x1,
    CDDS_POSTPAINT = 0x2,
    CDDS_PREERASE = 0x3,
    CDDS_POSTERASE = 0x4,
    CDDS_ITEM = 0x10000,
    CDDS_ITEMPREPAINT = CDDS_ITEM | CDDS_PREPAINT,
    CDDS_ITEMPOSTPAINT = CDDS_ITEM | CDDS_POSTPAINT,
};
/// The owner's answers.
enum DrawAnswer : LRESULT {
    CDRF_DODEFAULT = 0x00,
    CDRF_NEWFONT = 0x02,
    CDRF_SKIPDEFAULT = 0x04,
    CDRF_NOTIFYPOSTPAINT = 0x10,
    CDRF_NOTIFYITEMDRAW = 0x20,
};
enum ItemDrawState : UINT {
    CDIS_SELECTED = 0x01,
    CDIS_DISABLED = 0x04,
    CDIS_FOCUS = 0x10,
    CDIS_HOT = 0x40,
};

struct NMCUSTOMDRAW : NMHDR {
    DWORD drawStage = 0;
    DC* dc = nullptr;
    RECT rect;
    WPARAM item = 0;
    UINT itemState = 0;
    LPARAM itemParam = 0;
};
inline constexpr NotifyCode<NMCUSTOMDRAW> NM_CUSTOMDRAW{-12};

/// What an owner-drawn control asks its owner to paint.
enum OwnerDrawState : UINT {
    ODS_SELECTED = 0x0001,
    ODS_GRAYED = 0x0002,
    ODS_DISABLED = 0x0004,
    ODS_CHECKED = 0x0008,
    ODS_FOCUS = 0x0010,
    ODS_DEFAULT = 0x0020,
    ODS_HOTLIGHT = 0x0040,
    ODS_NOFOCUSRECT = 0x0200,
    ODS_COMBOBOXEDIT = 0x1000,
};
enum OwnerDrawAction : UINT { ODA_DRAWENTIRE = 1, ODA_SELECT = 2, ODA_FOCUS = 4 };
enum OwnerDrawType : UINT {
    ODT_MENU = 1,
    ODT_LISTBOX = 2,
    ODT_COMBOBOX = 3,
    ODT_BUTTON = 4,
};

struct DRAWITEMSTRUCT {
    UINT type = 0;
    int id = 0;
    int item = -1;
    UINT action = 0;
    UINT state = 0;
    HWND window;
    DC* dc = nullptr;
    RECT rect;
    LPARAM data = 0;
};
struct MEASUREITEMSTRUCT {
    UINT type = 0;
    int id = 0;
    int item = -1;
    LONG width = 0;
    LONG height = 0;
    LPARAM data = 0;
};
struct DELETEITEMSTRUCT {
    UINT type = 0;
    int id = 0;
    int item = -1;
    HWND window;
    LPARAM data = 0;
};
struct COMPAREITEMSTRUCT {
    UINT type = 0;
    int id = 0;
    HWND window;
    int item1 = -1;
    LPARAM data1 = 0;
    int item2 = -1;
    LPARAM data2 = 0;
};

}  // namespace tovan
