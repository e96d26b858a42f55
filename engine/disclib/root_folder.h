#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "outside/recorder/values.h"

namespace tovan::engine {

/// By which a disc is known to whom has loaded it, even if another program has continued it since:
/// that gives it new descriptors and new folders, but leaves the old ones in their place.
struct RootFolder {
    std::uint32_t block = 0;
    /// Its first block.
    std::vector<std::byte> content;
};

// Both wait for the drive.

/// That of the newest session; nothing where it cannot be read.
std::optional<RootFolder> rootFolderOf(recorder::Unit unit);
/// Whether the disc in a drive still has it; nothing when that cannot be read.
std::optional<bool> hasRootFolder(recorder::Unit unit, const RootFolder& folder);

}  // namespace tovan::engine
