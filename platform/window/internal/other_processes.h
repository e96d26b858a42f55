#pragma once

#include <string_view>

#include "platform/window/message_record.h"

/// Windows of the user's other programs. They are found by their class, have a number here too, and
/// take messages; that is all that can be done with them.
namespace tovan {

/// Lets other programs find the windows of this one, from now on.
void openToOtherProcesses();

/// None when no other program has a window of the class.
HWND findInOtherProcesses(std::u16string_view className);
bool isInOtherProcess(HWND window);

enum class RemoteCall : std::uint32_t { find, send, post, isMinimized, activate };

/// What the window answers; 0 when its program has ended, does not take the message from outside or
/// does not answer within some seconds, with the reason in GetLastError().
LRESULT callOtherProcess(RemoteCall call, const MSG& message);

}  // namespace tovan
