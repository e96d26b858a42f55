#pragma once

#include "platform/controls/control_styles.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_object.h"

/// The class "BUTTON": push buttons, check boxes, radio buttons and the frames around groups.
namespace tovan {

inline constexpr UINT BM_GETCHECK = 0x00F0;
inline constexpr UINT BM_SETCHECK = 0x00F1;
inline constexpr UINT BM_GETSTATE = 0x00F2;
inline constexpr UINT BM_SETSTATE = 0x00F3;
inline constexpr UINT BM_SETSTYLE = 0x00F4;
/// Presses and releases the button, as the mouse would.
inline constexpr UINT BM_CLICK = 0x00F5;

inline constexpr LRESULT BST_CHECKED = 0x1;
inline constexpr LRESULT BST_PUSHED = 0x4;
inline constexpr LRESULT BST_FOCUS = 0x8;

inline constexpr int BN_CLICKED = 0;
inline constexpr int BN_DOUBLECLICKED = 5;
inline constexpr int BN_SETFOCUS = 6;
inline constexpr int BN_KILLFOCUS = 7;

template <>
struct MessageArguments<BM_SETCHECK> : arguments::Flag {};
template <>
struct MessageArguments<BM_SETSTATE> : arguments::Flag {};

/// A window of the class, for its owner.
class Button : public CWindow {
  public:
    using CWindow::CWindow;

    bool checked() const { return SendMessage(window_, BM_GETCHECK) == BST_CHECKED; }
    void check(bool checked = true) { SendMessage(window_, BM_SETCHECK, checked); }
    void click() { SendMessage(window_, BM_CLICK); }
};

}  // namespace tovan
