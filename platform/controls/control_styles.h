/*
 * Names the style bits of dialogs and standard control classes, for use at creation and in tests
 * such as Control::has. The same number recurs between classes: 0x0002 is ES_RIGHT, LBS_SORT and
 * TBS_VERT, so a bit can be read only together with the window's class. Some values are
 * independent flags, others are numbers in a field that has to be masked before comparing.
 */
#pragma once

#include "platform/base/types.h"

/// Styles that only windows of certain classes know, beside those of window/styles.h. Skins and
/// dialogs give them as numbers.
namespace tovan {

// Dialogs
inline constexpr DWORD DS_MODALFRAME = 0x0080;
inline constexpr DWORD DS_CONTROL = 0x0400;

// BUTTON
inline constexpr DWORD BS_PUSHBUTTON = 0x0000;
// The kinds are numbers, not flags: BS_AUTOCHECKBOX (3) has the bits of both BS_DEFPUSHBUTTON (1)
// and BS_CHECKBOX (2). Compare after masking: 0x2003 & BS_TYPEMASK is 3, an automatic check box
// with BS_MULTILINE.
inline constexpr DWORD BS_DEFPUSHBUTTON = 0x0001;
inline constexpr DWORD BS_CHECKBOX = 0x0002;
inline constexpr DWORD BS_AUTOCHECKBOX = 0x0003;
inline constexpr DWORD BS_RADIOBUTTON = 0x0004;
inline constexpr DWORD BS_GROUPBOX = 0x0007;
inline constexpr DWORD BS_AUTORADIOBUTTON = 0x0009;
inline constexpr DWORD BS_OWNERDRAW = 0x000B;
/// The kind of button, apart from the other styles.
inline constexpr DWORD BS_TYPEMASK = 0x000F;
inline constexpr DWORD BS_MULTILINE = 0x2000;
inline constexpr DWORD BS_NOTIFY = 0x4000;

// STATIC
inline constexpr DWORD SS_LEFT = 0x0000;
// Numbers under SS_TYPEMASK as well: 0x020C & 0x001F is 0x000C, so that static is
// SS_LEFTNOWORDWRAP with SS_CENTERIMAGE beside it.
inline constexpr DWORD SS_CENTER = 0x0001;
inline constexpr DWORD SS_RIGHT = 0x0002;
inline constexpr DWORD SS_ICON = 0x0003;
inline constexpr DWORD SS_LEFTNOWORDWRAP = 0x000C;
/// A line across.
inline constexpr DWORD SS_ETCHEDHORZ = 0x0010;
/// What a static shows, apart from the other styles.
inline constexpr DWORD SS_TYPEMASK = 0x001F;
inline constexpr DWORD SS_NOPREFIX = 0x0080;
inline constexpr DWORD SS_NOTIFY = 0x0100;
inline constexpr DWORD SS_CENTERIMAGE = 0x0200;
inline constexpr DWORD SS_ENDELLIPSIS = 0x4000;

// EDIT
inline constexpr DWORD ES_CENTER = 0x0001;
inline constexpr DWORD ES_RIGHT = 0x0002;
inline constexpr DWORD ES_MULTILINE = 0x0004;
inline constexpr DWORD ES_AUTOVSCROLL = 0x0040;
// In an edit of several lines this also turns wrapping off; see EditControl::layout.
inline constexpr DWORD ES_AUTOHSCROLL = 0x0080;
// Changes during the window's life: EM_SETREADONLY sets and clears it.
inline constexpr DWORD ES_READONLY = 0x0800;
inline constexpr DWORD ES_WANTRETURN = 0x1000;
// Checked when the user types or pastes, not when WM_SETTEXT sets the text.
inline constexpr DWORD ES_NUMBER = 0x2000;

// COMBOBOX
inline constexpr DWORD CBS_DROPDOWN = 0x0002;
// Contains the bit of CBS_DROPDOWN, so a test for that bit is true for both kinds; only both bits
// together tell this one.
inline constexpr DWORD CBS_DROPDOWNLIST = 0x0003;
inline constexpr DWORD CBS_OWNERDRAWFIXED = 0x0010;
inline constexpr DWORD CBS_AUTOHSCROLL = 0x0040;
inline constexpr DWORD CBS_SORT = 0x0100;
inline constexpr DWORD CBS_HASSTRINGS = 0x0200;

// LISTBOX
inline constexpr DWORD LBS_NOTIFY = 0x0001;
inline constexpr DWORD LBS_SORT = 0x0002;
inline constexpr DWORD LBS_OWNERDRAWFIXED = 0x0010;
inline constexpr DWORD LBS_HASSTRINGS = 0x0040;

// SysListView32
inline constexpr DWORD LVS_REPORT = 0x0001;
inline constexpr DWORD LVS_SINGLESEL = 0x0004;
inline constexpr DWORD LVS_SHOWSELALWAYS = 0x0008;
inline constexpr DWORD LVS_SHAREIMAGELISTS = 0x0040;
inline constexpr DWORD LVS_EDITLABELS = 0x0200;
inline constexpr DWORD LVS_NOSCROLL = 0x2000;
inline constexpr DWORD LVS_NOCOLUMNHEADER = 0x4000;

// ToolbarWindow32
inline constexpr DWORD TBSTYLE_TOOLTIPS = 0x0100;
inline constexpr DWORD TBSTYLE_FLAT = 0x0800;
inline constexpr DWORD TBSTYLE_LIST = 0x1000;
inline constexpr DWORD CCS_NORESIZE = 0x0004;
inline constexpr DWORD CCS_NOPARENTALIGN = 0x0008;
inline constexpr DWORD CCS_NODIVIDER = 0x0040;

// SysTreeView32
inline constexpr DWORD TVS_HASBUTTONS = 0x0001;
inline constexpr DWORD TVS_HASLINES = 0x0002;
inline constexpr DWORD TVS_LINESATROOT = 0x0004;
inline constexpr DWORD TVS_SHOWSELALWAYS = 0x0020;
inline constexpr DWORD TVS_TRACKSELECT = 0x0200;
inline constexpr DWORD TVS_FULLROWSELECT = 0x1000;

// msctls_trackbar32
inline constexpr DWORD TBS_VERT = 0x0002;
inline constexpr DWORD TBS_NOTICKS = 0x0010;
inline constexpr DWORD TBS_DOWNISLEFT = 0x0400;

// msctls_updown32
inline constexpr DWORD UDS_SETBUDDYINT = 0x0002;
inline constexpr DWORD UDS_ARROWKEYS = 0x0020;

}  // namespace tovan
