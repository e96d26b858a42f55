#pragma once

#include "platform/base/types.h"

namespace tovan {

inline constexpr DWORD ES_SYSTEM_REQUIRED = 0x00000001;
inline constexpr DWORD ES_CONTINUOUS = 0x80000000;

/// With ES_CONTINUOUS | ES_SYSTEM_REQUIRED the machine does not fall asleep until the same thread
/// calls again with ES_CONTINUOUS alone, or ends. Returns what held before, and 0 when the system
/// refuses.
DWORD SetThreadExecutionState(DWORD state);

}  // namespace tovan
