#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <stop_token>
#include <vector>

#include "engine/disclib/drive.h"

namespace tovan::engine {

/// By which a disc is known to whom has loaded it, even if another program has continued it since:
/// that gives it new descriptors and new folders, but leaves the old ones in their place.
struct RootFolder {
    std::uint32_t block = 0;
    /// Its first block.
    std::vector<std::byte> content;
};

/// That of the newest session; nothing where it cannot be read.
std::optional<RootFolder> rootFolderOf(const Drive& drive, const std::stop_token& stop);
/// Whether the disc in a drive still has it.
bool hasRootFolder(const Drive& drive, const RootFolder& folder, const std::stop_token& stop);

}  // namespace tovan::engine
