#pragma once

#include <cstddef>
#include <cstdint>

namespace tovan::engine {

/// A file that was recorded, and has changed at its place since: when each was written.
struct RecordedFile {
    std::uint64_t recorded = 0;
    std::uint64_t now = 0;
};

/// The folder around it: what it has of the files that were recorded, and how many have changed.
struct RecordedFolder {
    std::size_t files = 0;
    std::size_t changed = 0;
};

enum class Successor { laterVersion, otherFile, doubtful };

/// Whether a file is a later version of the one that was recorded. Cameras begin their numbers
/// anew, so the photos of another memory card have the names of those before. People change some
/// files of a folder at a time; who has changed most of them can tell.
constexpr Successor successorOf(const RecordedFile& file, const RecordedFolder& folder) {
    constexpr std::uint64_t kSecond = 10'000'000;
    // Discs know whole seconds.
    if (file.now / kSecond < file.recorded / kSecond) return Successor::otherFile;
    const bool isMost = folder.changed > 1 && folder.changed * 2 > folder.files;
    return isMost ? Successor::doubtful : Successor::laterVersion;
}

}  // namespace tovan::engine
