#pragma once

#include <string>

#include <unistd.h>

#include "platform/system/unfinished_copies.h"

namespace tovan {

/// The path of an unfinished file in the folder as if an earlier process of this computer had left
/// it, which had that id.
inline std::string unfinishedCopyOf(pid_t process, const std::string& folder) {
    std::string path = UnfinishedCopy(folder).path();
    const std::string self = '-' + std::to_string(getpid()) + '-';
    return path.replace(path.rfind(self), self.size(), '-' + std::to_string(process) + '-');
}
/// One that was killed.
inline std::string unfinishedCopyOfKilled(const std::string& folder) {
    return unfinishedCopyOf(2'000'000'000, folder);
}

}  // namespace tovan
