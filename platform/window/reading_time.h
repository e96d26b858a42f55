#pragma once

#include "platform/base/types.h"

namespace tovan {

/// Whether what has been before its user since then can have been read. Who answers it or puts it
/// away sooner does not know what it says.
bool canBeRead(DWORD since);

}  // namespace tovan
