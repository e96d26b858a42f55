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

/// What the cache's files name without telling all of it.
struct UnreadMusic {
    /// Whose tags are missing or damaged.
    std::vector<MusicPtr> songs;
    /// Whose own record is.
    std::vector<Playlist> playlists;

    bool empty() const { return songs.empty() && playlists.empty(); }
};

struct StoredMusic {
    UnreadMusic unread;
    /// Else the files are worth writing again.
    bool isWhole = false;
};

/// Enters all music as it was when the files were written, up to any damage. Whether it is still
/// there, nobody is asked: its disk may sleep.
StoredMusic readCacheFiles(const CachePaths& paths, MusicReader& reader);

}  // namespace tovan::launcher
