#pragma once

#include <cerrno>
#include <string>

#include "platform/base/last_error.h"

namespace tovan {

/// Puts the reason for a failed call of the host into GetLastError(). Always false, so that it can
/// end a function that failed.
bool hostFailure(int code = errno);
/// The same for a call about a file: tells a missing file from a missing folder.
bool hostFailure(const std::string& hostPath, int code = errno);
/// The same for a reason of our own.
inline bool failWith(DWORD error) {
    SetLastError(error);
    return false;
}

}  // namespace tovan
