#pragma once

#include "platform/window/window.h"

namespace tovan::plugin {

inline void setVisible(HWND control, bool visible) {
    ShowWindow(control, visible ? Show::noActivate : Show::hide);
}

/// Shows and enables a control, or hides and disables it, so that no key reaches it either.
inline void offerControl(HWND control, bool offered) {
    setVisible(control, offered);
    EnableWindow(control, offered);
}

}  // namespace tovan::plugin
