#pragma once

#include "platform/base/types.h"

/// What the parameters and answers of messages are made of.
namespace tovan {

/// How much of the screen a top-level window takes.
enum class SizeKind : int { restored = 0, minimized = 1, maximized = 2 };

/// The parts of a window, as WM_NCHITTEST answers them.
enum HitCode : int {
    /// Not here: the mouse goes to the window below.
    HTTRANSPARENT = -1,
    HTNOWHERE = 0,
    HTCLIENT = 1,
    HTCAPTION = 2,
    HTHSCROLL = 6,
    HTVSCROLL = 7,
    HTLEFT = 10,
    HTRIGHT = 11,
    HTTOP = 12,
    HTTOPLEFT = 13,
    HTTOPRIGHT = 14,
    HTBOTTOM = 15,
    HTBOTTOMLEFT = 16,
    HTBOTTOMRIGHT = 17,
    HTBORDER = 18,
};

/// What WM_SYSCOMMAND is asked for. The low four bits of a command tell more about it.
enum SystemCommand : UINT {
    /// With the border in the low bits: 1 to 8 for left, right, top, top-left, top-right, bottom,
    /// bottom-left, bottom-right.
    SC_SIZE = 0xF000,
    SC_MOVE = 0xF010,
    SC_MINIMIZE = 0xF020,
    SC_MAXIMIZE = 0xF030,
    SC_CLOSE = 0xF060,
    SC_RESTORE = 0xF120,
};

/// What a click in an inactive window does, as WM_MOUSEACTIVATE answers it.
enum MouseActivation : LRESULT {
    MA_ACTIVATE = 1,
    /// The window becomes active, and the click does nothing else.
    MA_ACTIVATEANDEAT = 2,
    MA_NOACTIVATE = 3,
    MA_NOACTIVATEANDEAT = 4,
};

/// How a window became active, as WM_ACTIVATE tells it.
enum Activation : int { WA_INACTIVE = 0, WA_ACTIVE = 1, WA_CLICKACTIVE = 2 };

/// The buttons and keys that are held during a mouse message.
enum MouseKeys : UINT {
    MK_LBUTTON = 0x01,
    MK_RBUTTON = 0x02,
    MK_SHIFT = 0x04,
    MK_CONTROL = 0x08,
    MK_MBUTTON = 0x10,
};

/// Which keys a control wants for itself, as WM_GETDLGCODE answers it.
enum DialogCode : LRESULT {
    DLGC_WANTARROWS = 0x0001,
    DLGC_WANTTAB = 0x0002,
    DLGC_WANTALLKEYS = 0x0004,
    /// Its text is selected when the Tab key comes to it.
    DLGC_HASSETSEL = 0x0008,
    DLGC_DEFPUSHBUTTON = 0x0010,
    DLGC_UNDEFPUSHBUTTON = 0x0020,
    DLGC_RADIOBUTTON = 0x0040,
    DLGC_WANTCHARS = 0x0080,
    DLGC_STATIC = 0x0100,
    DLGC_BUTTON = 0x2000,
};

/// Actions and flags of the messages about marks that only keyboard users need.
enum InterfaceState : UINT {
    UIS_SET = 1,
    UIS_CLEAR = 2,
    UISF_HIDEFOCUS = 0x1,
    UISF_HIDEACCEL = 0x2,
};

/// What a scroll bar is asked for, in the low word of WM_HSCROLL and WM_VSCROLL. Up is left, and
/// down is right.
enum ScrollCode : int {
    SB_LINEUP = 0,
    SB_LINEDOWN = 1,
    SB_PAGEUP = 2,
    SB_PAGEDOWN = 3,
    SB_THUMBPOSITION = 4,
    SB_THUMBTRACK = 5,
    SB_TOP = 6,
    SB_BOTTOM = 7,
    SB_ENDSCROLL = 8,
};

/// Which icon WM_SETICON and WM_GETICON mean.
inline constexpr WPARAM ICON_SMALL = 0;
inline constexpr WPARAM ICON_BIG = 1;

/// The answers to WM_NOTIFYFORMAT: whether a parent takes narrow or wide texts.
inline constexpr LRESULT NFR_ANSI = 1;
inline constexpr LRESULT NFR_UNICODE = 2;

/// What WM_POWERBROADCAST tells.
enum PowerEvent : WPARAM {
    /// The machine falls asleep as soon as the windows have answered.
    PBT_APMSUSPEND = 4,
    PBT_APMRESUMEAUTOMATIC = 18,
};

/// Refuses a request of WM_POWERBROADCAST or WM_DEVICECHANGE.
inline constexpr LRESULT BROADCAST_QUERY_DENY = 0x424D5144;

}  // namespace tovan
