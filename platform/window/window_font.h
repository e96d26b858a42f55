#pragma once

#include "platform/drawing/font.h"
#include "platform/window/message_loop.h"

namespace tovan {

/// What the window answers to WM_GETFONT; none where it writes with the system's font.
inline Font GetWindowFont(HWND window) {
    return Font(HFONT::from(static_cast<std::uintptr_t>(SendMessage(window, WM_GETFONT))));
}

}  // namespace tovan
