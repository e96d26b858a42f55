#pragma once

#include <cstdint>

#include "platform/base/types.h"

namespace tovan {

/// What WM_WTSSESSION_CHANGE tells every top-level window when the screen goes to another session.
inline constexpr WPARAM WTS_CONSOLE_DISCONNECT = 2;

// Why WM_QUERYENDSESSION asks, in its lParam
/// The session may end any time after the question, so who is busy should refuse now.
inline constexpr LPARAM ENDSESSION_LOGOFF = static_cast<std::int32_t>(0x80000000);
/// The user has heard of a refusal already, or cannot hear of it.
inline constexpr LPARAM ENDSESSION_CRITICAL = 0x40000000;
/// Who is busy has had the time to finish. Only a disc that would be spoiled is a reason to refuse.
inline constexpr LPARAM ENDSESSION_CLOSEAPP = 1;

}  // namespace tovan
