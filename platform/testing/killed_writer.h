#pragma once

#include <string>

#include <unistd.h>

#include "platform/system/unfinished_copies.h"

namespace tovan {

/// The path of an unfinished file in the folder as if a process of this computer had left it that
/// was killed.
inline std::string unfinishedCopyOfKilled(const std::string& folder) {
    std::string path = unfinishedCopyIn(folder);
    const std::string self = std::to_string(getpid()) + '-';
    return path.replace(path.size() - self.size(), self.size(), "2000000000-0");
}

}  // namespace tovan
