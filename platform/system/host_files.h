#pragma once

#include <sys/stat.h>

#include <cstdint>
#include <string>

#include "platform/base/time.h"

/// What the calls about files share below the suite's paths.
namespace tovan {

/// Nobody may write into it: that is how the host says "read-only".
constexpr bool isReadOnly(mode_t mode) {
    return (mode & 0222) == 0;
}

inline bool isSameFile(const struct stat& a, const struct stat& b) {
    return a.st_dev == b.st_dev && a.st_ino == b.st_ino;
}

/// Renames without ever replacing anything; false with EEXIST in errno when the new name is taken.
bool renameToNew(const std::string& from, const std::string& to);

}  // namespace tovan
