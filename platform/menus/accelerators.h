#pragma once

#include "platform/menus/menu.h"
#include "platform/resources/resources.h"
#include "platform/window/message_record.h"

namespace tovan {

/// Has the window carry out the command of a pressed key, as WM_COMMAND with the code 1. True when
/// the message was such a key; a window that takes no input has none. What the menu has disabled,
/// its key does not do either.
bool TranslateAccelerator(HWND window, const AcceleratorTable& keys, const MSG& message,
                          const Menu& menu = {});

}  // namespace tovan
