#pragma once

#include "platform/system/volumes.h"

namespace tovan {

/// Whether the host keeps this user from recording with a disc unit. False for other volumes.
bool isDeviceForbidden(const Volume& volume);

}  // namespace tovan
