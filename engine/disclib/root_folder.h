#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>

#include "outside/recorder/library.h"

namespace tovan::engine {

/// By which a disc is known to whom has loaded it, even if another program has continued it since:
/// that gives it new descriptors and new folders, but leaves the old ones in their place.
struct RootFolder {
    std::uint32_t block = 0;
    /// Of the content of that block.
    std::uint64_t sum = 0;

    friend bool operator==(const RootFolder&, const RootFolder&) = default;
};
/// Of the discs that a project has met, by the names that it has for them.
using RootFolders = std::map<std::u16string, RootFolder>;

// Both wait for the drive.

/// That of the newest session; nothing where it cannot be read.
std::optional<RootFolder> rootFolderOf(recorder::Unit unit);
/// Whether the disc in a drive still has it; nothing when that cannot be read.
std::optional<bool> hasRootFolder(recorder::Unit unit, const RootFolder& folder);

}  // namespace tovan::engine
