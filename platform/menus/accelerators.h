#pragma once

#include "platform/resources/resources.h"
#include "platform/window/message_record.h"

namespace tovan {

/// Has the window carry out the command of a pressed key, as WM_COMMAND with the code 1. True when
/// the message was such a key; a window that takes no input has none.
bool TranslateAccelerator(HWND window, const AcceleratorTable& keys, const MSG& message);

}  // namespace tovan
