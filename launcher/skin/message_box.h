#pragma once

#include "platform/dialogs/message_box.h"

namespace tovan::launcher {

/// A message box as the launcher shows them: with the program's name as caption, above the active
/// or else the main window, and with a warning sign unless the type has an icon of its own
/// or offers to retry.
int ShowMessageBox(std::u16string_view text, UINT type = MB_OK, HWND owner = {},
                   std::u16string_view caption = {},
                   std::initializer_list<std::u16string_view> buttons = {});

}  // namespace tovan::launcher
