#pragma once

#include <functional>

#include "platform/window/message_record.h"

namespace tovan {

/// Runs messages while the user holds something with the mouse: until the button is released, the
/// mouse is taken away or the window ends. All mouse messages go to the window; `each` sees every
/// message first and answers whether it has dealt with it. False when it was not the user who let
/// go.
bool holdMouse(HWND window, const std::function<bool(const MSG&)>& each);

}  // namespace tovan
