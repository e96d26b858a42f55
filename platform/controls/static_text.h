#pragma once

#include "platform/drawing/icon.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_object.h"

/// The class "STATIC": labels, lines between controls, and icons.
namespace tovan {

/// What a static shows, in the low five bits of its style.
enum StaticType : DWORD {
    SS_LEFT = 0x00,
    SS_CENTER = 0x01,
    SS_RIGHT = 0x02,
    SS_ICON = 0x03,
    /// In one line.
    SS_LEFTNOWORDWRAP = 0x0C,
    SS_ETCHEDHORZ = 0x10,
    SS_TYPEMASK = 0x1F,
};
/// Takes an "&" as it is.
inline constexpr DWORD SS_NOPREFIX = 0x0080;
/// Tells the parent about clicks.
inline constexpr DWORD SS_NOTIFY = 0x0100;
/// In the middle of the height: an icon, or a text of one line.
inline constexpr DWORD SS_CENTERIMAGE = 0x0200;
inline constexpr DWORD SS_ENDELLIPSIS = 0x4000;

inline constexpr UINT STM_SETICON = 0x0170;
inline constexpr UINT STM_GETICON = 0x0171;

inline constexpr int STN_CLICKED = 0;

/// A window of the class, for its owner.
class StaticText : public CWindow {
  public:
    using CWindow::CWindow;

    void setIcon(const Icon& icon) { SendMessage(window_, STM_SETICON, icon.handle().wparam()); }
};

}  // namespace tovan
