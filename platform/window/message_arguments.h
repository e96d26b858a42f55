#pragma once

#include <cstddef>
#include <span>
#include <string_view>
#include <tuple>

#include "platform/drawing/dc.h"
#include "platform/window/message_record.h"
#include "platform/window/message_values.h"
#include "platform/window/messages.h"
#include "platform/window/notifications.h"
#include "platform/window/window.h"

/// What the two parameters of each message mean, in one place. A handler gets them unpacked; see
/// message_map.h. Text travels as the address of a std::u16string_view, and text that is asked for
/// as the address of a std::u16string.
namespace tovan {

class MenuData;
using HMENU = Handle<MenuData>;

/// A point as messages carry it: two signed 16-bit numbers.
constexpr POINT pointFromParam(LPARAM lparam) {
    return {static_cast<std::int16_t>(LOWORD(lparam)), static_cast<std::int16_t>(HIWORD(lparam))};
}
constexpr LPARAM toParam(POINT point) {
    return static_cast<LPARAM>(MAKELONG(static_cast<WORD>(point.x), static_cast<WORD>(point.y)));
}
constexpr LPARAM toParam(SIZE size) {
    return toParam(POINT{size.cx, size.cy});
}
/// The text may end with the call that it is sent by.
inline LPARAM toParam(const std::u16string_view& text) {
    return reinterpret_cast<LPARAM>(&text);
}
inline LPARAM toParam(std::u16string& text) {
    return reinterpret_cast<LPARAM>(&text);
}
inline std::u16string_view textFromParam(LPARAM lparam) {
    const auto* text = reinterpret_cast<const std::u16string_view*>(lparam);
    return text ? *text : std::u16string_view();
}

/// Unpacks a message; what is not listed below arrives as its two numbers.
template <UINT message>
struct MessageArguments {
    static auto unpack(const MSG& m) { return std::tuple(m.wparam, m.lparam); }
};

namespace arguments {

struct None {
    static auto unpack(const MSG&) { return std::tuple(); }
};
struct Flag {
    static auto unpack(const MSG& m) { return std::tuple(m.wparam != 0); }
};
struct OtherWindow {
    static auto unpack(const MSG& m) { return std::tuple(HWND::from(m.wparam)); }
};
struct Surface {
    static auto unpack(const MSG& m) {
        return std::forward_as_tuple(*DC::find(HDC::from(m.wparam)));
    }
};
/// The surface and the flags that say what to paint.
struct Print {
    static auto unpack(const MSG& m) {
        return std::tuple<DC&, LPARAM>(*DC::find(HDC::from(m.wparam)), m.lparam);
    }
};
/// The surface and the control that asks for its colours.
struct ControlColor {
    static auto unpack(const MSG& m) {
        return std::tuple<DC&, HWND>(*DC::find(HDC::from(m.wparam)), HWND::from(m.lparam));
    }
};
/// The key and the details of the stroke.
struct KeyStroke {
    static auto unpack(const MSG& m) { return std::tuple(static_cast<int>(m.wparam), m.lparam); }
};
struct Character {
    static auto unpack(const MSG& m) { return std::tuple(static_cast<char16_t>(m.wparam)); }
};
/// The buttons and keys that are down, and the place in client coordinates.
struct Mouse {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<unsigned>(m.wparam), pointFromParam(m.lparam));
    }
};
/// The part of the window that was hit, and the place on the screen.
struct NonClientMouse {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<int>(m.wparam), pointFromParam(m.lparam));
    }
};
/// What happened, the thumb's position, and the control it came from.
struct Scroll {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<int>(LOWORD(m.wparam)), static_cast<int>(HIWORD(m.wparam)),
                          HWND::from(m.lparam));
    }
};
template <class Record>
struct RecordInLParam {
    static auto unpack(const MSG& m) {
        return std::forward_as_tuple(*reinterpret_cast<Record*>(m.lparam));
    }
};

}  // namespace arguments

struct MINMAXINFO {
    POINT maxSize;
    POINT maxPosition;
    POINT minTrackSize;
    POINT maxTrackSize;
};

/// Data for a window of any program; `dwData` says what it is.
struct COPYDATASTRUCT {
    DWORD dwData = 0;
    std::span<const std::byte> data;
};

/// Where a window is about to go; it may choose another place.
struct WINDOWPOS {
    RECT place;
    UINT flags = 0;
};

// clang-format off
template <> struct MessageArguments<WM_CREATE> : arguments::RecordInLParam<CREATESTRUCT> {};
template <> struct MessageArguments<WM_NCCREATE> : arguments::RecordInLParam<CREATESTRUCT> {};
template <> struct MessageArguments<WM_DESTROY> : arguments::None {};
template <> struct MessageArguments<WM_NCDESTROY> : arguments::None {};
template <> struct MessageArguments<WM_CLOSE> : arguments::None {};
template <> struct MessageArguments<WM_CANCELMODE> : arguments::None {};
template <> struct MessageArguments<WM_MOUSELEAVE> : arguments::None {};
template <> struct MessageArguments<WM_GETDLGCODE> : arguments::None {};
template <> struct MessageArguments<WM_GETFONT> : arguments::None {};
template <> struct MessageArguments<WM_SYSCOLORCHANGE> : arguments::None {};
template <> struct MessageArguments<WM_HELP> : arguments::None {};
template <> struct MessageArguments<WM_NCPAINT> : arguments::None {};
template <> struct MessageArguments<WM_ENABLE> : arguments::Flag {};
template <> struct MessageArguments<WM_NCACTIVATE> : arguments::Flag {};
template <> struct MessageArguments<WM_SHOWWINDOW> : arguments::Flag {};
template <> struct MessageArguments<WM_SETREDRAW> : arguments::Flag {};
template <> struct MessageArguments<WM_SETFOCUS> : arguments::OtherWindow {};
template <> struct MessageArguments<WM_KILLFOCUS> : arguments::OtherWindow {};
template <> struct MessageArguments<WM_ERASEBKGND> : arguments::Surface {};
template <> struct MessageArguments<WM_PRINT> : arguments::Print {};
template <> struct MessageArguments<WM_PRINTCLIENT> : arguments::Print {};
template <> struct MessageArguments<WM_CTLCOLORMSGBOX> : arguments::ControlColor {};
template <> struct MessageArguments<WM_CTLCOLOREDIT> : arguments::ControlColor {};
template <> struct MessageArguments<WM_CTLCOLORLISTBOX> : arguments::ControlColor {};
template <> struct MessageArguments<WM_CTLCOLORBTN> : arguments::ControlColor {};
template <> struct MessageArguments<WM_CTLCOLORDLG> : arguments::ControlColor {};
template <> struct MessageArguments<WM_CTLCOLORSCROLLBAR> : arguments::ControlColor {};
template <> struct MessageArguments<WM_CTLCOLORSTATIC> : arguments::ControlColor {};
template <> struct MessageArguments<WM_KEYDOWN> : arguments::KeyStroke {};
template <> struct MessageArguments<WM_KEYUP> : arguments::KeyStroke {};
template <> struct MessageArguments<WM_SYSKEYDOWN> : arguments::KeyStroke {};
template <> struct MessageArguments<WM_SYSKEYUP> : arguments::KeyStroke {};
template <> struct MessageArguments<WM_CHAR> : arguments::Character {};
template <> struct MessageArguments<WM_SYSCHAR> : arguments::Character {};
template <> struct MessageArguments<WM_MOUSEMOVE> : arguments::Mouse {};
template <> struct MessageArguments<WM_LBUTTONDOWN> : arguments::Mouse {};
template <> struct MessageArguments<WM_LBUTTONUP> : arguments::Mouse {};
template <> struct MessageArguments<WM_LBUTTONDBLCLK> : arguments::Mouse {};
template <> struct MessageArguments<WM_RBUTTONDOWN> : arguments::Mouse {};
template <> struct MessageArguments<WM_RBUTTONUP> : arguments::Mouse {};
template <> struct MessageArguments<WM_RBUTTONDBLCLK> : arguments::Mouse {};
template <> struct MessageArguments<WM_MBUTTONDOWN> : arguments::Mouse {};
template <> struct MessageArguments<WM_MBUTTONUP> : arguments::Mouse {};
template <> struct MessageArguments<WM_NCLBUTTONDOWN> : arguments::NonClientMouse {};
template <> struct MessageArguments<WM_NCLBUTTONDBLCLK> : arguments::NonClientMouse {};
template <> struct MessageArguments<WM_HSCROLL> : arguments::Scroll {};
template <> struct MessageArguments<WM_VSCROLL> : arguments::Scroll {};
template <> struct MessageArguments<WM_DRAWITEM> : arguments::RecordInLParam<DRAWITEMSTRUCT> {};
template <> struct MessageArguments<WM_MEASUREITEM> : arguments::RecordInLParam<MEASUREITEMSTRUCT> {};
template <> struct MessageArguments<WM_DELETEITEM> : arguments::RecordInLParam<DELETEITEMSTRUCT> {};
template <> struct MessageArguments<WM_COMPAREITEM> : arguments::RecordInLParam<COMPAREITEMSTRUCT> {};
template <> struct MessageArguments<WM_GETMINMAXINFO> : arguments::RecordInLParam<MINMAXINFO> {};
template <> struct MessageArguments<WM_WINDOWPOSCHANGING> : arguments::RecordInLParam<WINDOWPOS> {};
template <> struct MessageArguments<WM_COPYDATA> : arguments::RecordInLParam<const COPYDATASTRUCT> {};
// clang-format on

/// The client area's new size.
template <>
struct MessageArguments<WM_SIZE> {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<SizeKind>(m.wparam),
                          SIZE{LOWORD(m.lparam), HIWORD(m.lparam)});
    }
};
/// How far the wheel was turned, 120 for each notch and positive away from the user, and the place
/// on the screen.
template <>
struct MessageArguments<WM_MOUSEWHEEL> {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<int>(static_cast<std::int16_t>(HIWORD(m.wparam))),
                          pointFromParam(m.lparam));
    }
};
template <>
struct MessageArguments<WM_MOVE> {
    static auto unpack(const MSG& m) { return std::tuple(pointFromParam(m.lparam)); }
};
/// The surface that the sender wants painted, or null for the window's own.
template <>
struct MessageArguments<WM_PAINT> {
    static auto unpack(const MSG& m) { return std::tuple(DC::find(HDC::from(m.wparam))); }
};
template <>
struct MessageArguments<WM_SETTEXT> {
    static auto unpack(const MSG& m) { return std::tuple(textFromParam(m.lparam)); }
};
template <>
struct MessageArguments<WM_GETTEXT> {
    static auto unpack(const MSG& m) {
        return std::forward_as_tuple(*reinterpret_cast<std::u16string*>(m.lparam));
    }
};
/// The font and whether to repaint at once.
template <>
struct MessageArguments<WM_SETFONT> {
    static auto unpack(const MSG& m) {
        return std::tuple(Font(HFONT::from(m.wparam)), LOWORD(m.lparam) != 0);
    }
};
template <>
struct MessageArguments<WM_TIMER> {
    static auto unpack(const MSG& m) { return std::tuple(m.wparam); }
};
/// The window that has the mouse now.
template <>
struct MessageArguments<WM_CAPTURECHANGED> {
    static auto unpack(const MSG& m) { return std::tuple(HWND::from(m.lparam)); }
};
/// The style before and now.
template <>
struct MessageArguments<WM_STYLECHANGED> {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<DWORD>(m.wparam), static_cast<DWORD>(m.lparam));
    }
};
/// What happens to a window inside (WM_CREATE or WM_DESTROY), its number and itself.
template <>
struct MessageArguments<WM_PARENTNOTIFY> {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<UINT>(LOWORD(m.wparam)), static_cast<int>(HIWORD(m.wparam)),
                          HWND::from(m.lparam));
    }
};
/// UIS_SET or UIS_CLEAR, and the flags that it is done to.
template <>
struct MessageArguments<WM_UPDATEUISTATE> {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<int>(LOWORD(m.wparam)), static_cast<UINT>(HIWORD(m.wparam)));
    }
};
template <>
struct MessageArguments<WM_CHANGEUISTATE> : MessageArguments<WM_UPDATEUISTATE> {};
/// A place on the screen.
template <>
struct MessageArguments<WM_NCHITTEST> {
    static auto unpack(const MSG& m) { return std::tuple(pointFromParam(m.lparam)); }
};
/// The window under the mouse, and its part.
template <>
struct MessageArguments<WM_SETCURSOR> {
    static auto unpack(const MSG& m) {
        return std::tuple(HWND::from(m.wparam),
                          static_cast<int>(static_cast<std::int16_t>(LOWORD(m.lparam))));
    }
};
/// The top-level window, and the part that was hit.
template <>
struct MessageArguments<WM_MOUSEACTIVATE> : MessageArguments<WM_SETCURSOR> {};
/// The command's number, what happened (0 a click or menu, 1 an accelerator), the control.
template <>
struct MessageArguments<WM_COMMAND> {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<int>(LOWORD(m.wparam)), static_cast<int>(HIWORD(m.wparam)),
                          HWND::from(m.lparam));
    }
};
template <>
struct MessageArguments<WM_SYSCOMMAND> {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<UINT>(m.wparam), pointFromParam(m.lparam));
    }
};
template <>
struct MessageArguments<WM_NOTIFY> {
    static auto unpack(const MSG& m) {
        return std::tuple<int, NMHDR&>(static_cast<int>(m.wparam),
                                       *reinterpret_cast<NMHDR*>(m.lparam));
    }
};
/// The window that was clicked, and the place on the screen; (-1, -1) when the keyboard asked.
template <>
struct MessageArguments<WM_CONTEXTMENU> {
    static auto unpack(const MSG& m) {
        return std::tuple(HWND::from(m.wparam), pointFromParam(m.lparam));
    }
};
/// The menu, its position in the menu above, and whether it is the system menu.
template <>
struct MessageArguments<WM_INITMENUPOPUP> {
    static auto unpack(const MSG& m) {
        return std::tuple(HMENU::from(m.wparam), static_cast<int>(LOWORD(m.lparam)),
                          HIWORD(m.lparam) != 0);
    }
};
/// The item (position of a pop-up, number of any other), its flags, the menu.
template <>
struct MessageArguments<WM_MENUSELECT> {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<int>(LOWORD(m.wparam)), static_cast<UINT>(HIWORD(m.wparam)),
                          HMENU::from(m.lparam));
    }
};
/// The control that is about to get the focus, and the dialog's parameter.
template <>
struct MessageArguments<WM_INITDIALOG> {
    static auto unpack(const MSG& m) { return std::tuple(HWND::from(m.wparam), m.lparam); }
};
/// How the window was activated (0 not at all, 1 by program, 2 by click), and the other window.
template <>
struct MessageArguments<WM_ACTIVATE> {
    static auto unpack(const MSG& m) {
        return std::tuple(static_cast<int>(LOWORD(m.wparam)), HWND::from(m.lparam));
    }
};

}  // namespace tovan
