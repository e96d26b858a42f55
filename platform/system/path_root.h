#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/system/volumes.h"

namespace tovan {

/// Where a complete path starts: a drive or a network share.
struct PathRoot {
    DriveType type = DRIVE_NO_ROOT_DIR;
    /// The host's folder; empty when there are no files.
    std::string folder;
    std::u16string label;
    std::uint64_t capacity = 0;
    /// What the path goes on with.
    std::u16string_view rest;
};

PathRoot rootOf(std::u16string_view path);

/// The host's folder that holds a drive's files, or held them before its disc was taken out; empty
/// when this program has seen none.
std::string lastFolderOf(char16_t letter);

}  // namespace tovan
