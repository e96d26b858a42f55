#pragma once

#include "platform/dialogs/message_box.h"

/// The rarer buttons of message boxes.
namespace tovan {

inline constexpr UINT MB_ABORTRETRYIGNORE = 0x2;
/// Adds a button that sends WM_HELP to the owner; the box stays open.
inline constexpr UINT MB_HELP = 0x4000;

inline constexpr int IDABORT = 3;
inline constexpr int IDRETRY = 4;
inline constexpr int IDIGNORE = 5;
inline constexpr int IDHELP = 9;

}  // namespace tovan
