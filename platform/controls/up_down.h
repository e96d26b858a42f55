#pragma once

#include "platform/controls/control_styles.h"
#include "platform/controls/request.h"
#include "platform/window/window_object.h"

/// The class "msctls_updown32": two arrows that count the number in a text field, its buddy, up and
/// down. After each step the parent gets WM_VSCROLL.
namespace tovan {

/// The buddy is the control before it.
inline constexpr DWORD UDS_AUTOBUDDY = 0x0010;

struct NMUPDOWN : NMHDR {
    int pos = 0;
    int delta = 0;
};
/// Before a step; TRUE refuses it.
inline constexpr NotifyCode<NMUPDOWN> UDN_DELTAPOS{-722};

inline constexpr Request<void(int, int)> UDM_SETRANGE{WM_USER + 101};
inline constexpr Request<void(int)> UDM_SETPOS{WM_USER + 103};
inline constexpr Request<int()> UDM_GETPOS{WM_USER + 104};
inline constexpr Request<void(HWND)> UDM_SETBUDDY{WM_USER + 105};

/// A window of the class, for its owner.
class UpDown : public CWindow {
  public:
    using CWindow::CWindow;

    void setRange(int lowest, int highest) const { ask(window_, UDM_SETRANGE, lowest, highest); }
    void setPos(int pos) const { ask(window_, UDM_SETPOS, pos); }
    /// Always in the range. With UDS_SETBUDDYINT, what was typed into the buddy counts.
    int pos() const { return ask(window_, UDM_GETPOS); }
    void setBuddy(HWND field) const { ask(window_, UDM_SETBUDDY, field); }
};

}  // namespace tovan
