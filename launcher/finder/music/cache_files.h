#pragma once

#include <span>

#include "launcher/finder/music/music_cache.h"

/// The files in which the cache outlasts the program. Numbers are little-endian, texts UTF-16 with
/// a zero behind them, marks four characters without one.
///
///     sndfind.dat   "SNFD", version; for each file "MIFO", path, length in CD frames
///     playlist.dat  "PLAY", version; for each playlist path, name, last write, count, paths
///     sndfind.tags  "TAGS", version; for each record of sndfind.dat the file's stamp and tags
///
/// The last only saves reading the files again, and may be missing.
namespace tovan::launcher {

class MusicReader;

struct CachePaths {
    std::u16string files;
    std::u16string playlists;

    friend bool operator==(const CachePaths&, const CachePaths&) = default;
};

/// Each file is replaced whole or stays as it is. Returns 0, or the first error.
[[nodiscard]] DWORD writeCacheFiles(std::span<const MusicPtr> files,
                                    const MusicCache::Playlists& playlists,
                                    const CachePaths& paths);

/// Takes what stands before any damage. Returns whether the files told the truth: else they are
/// worth writing again.
bool readCacheFiles(const CachePaths& paths, MusicReader& reader);

}  // namespace tovan::launcher
