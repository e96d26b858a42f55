#pragma once

#include "platform/base/types.h"

namespace tovan {

/// What WM_WTSSESSION_CHANGE tells every top-level window when the screen goes to another session.
inline constexpr WPARAM WTS_CONSOLE_DISCONNECT = 2;

}  // namespace tovan
