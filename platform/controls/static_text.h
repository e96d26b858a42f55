#pragma once

#include "platform/controls/control_styles.h"
#include "platform/drawing/icon.h"
#include "platform/window/message_loop.h"
#include "platform/window/window_object.h"

/// The class "STATIC": labels, lines between controls, and icons.
namespace tovan {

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
