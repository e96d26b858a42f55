#pragma once

#include <set>

#include "launcher/finder/music/genre_table.h"
#include "launcher/finder/music/music_cache.h"

/// The cache as people look at it: without what they have hidden, and by artist, album, genre or
/// playlist.
namespace tovan::launcher {

struct MusicFilter {
    bool isInFolder(const CMusicInfo& file) const;
    bool PassesFilter(const CMusicInfo& file) const;
    bool hidesType(std::u16string_view path) const;

    /// In lower case, without dots.
    std::set<std::u16string> hiddenExtensions;
    /// -1 hides nothing, not even files of unknown length.
    int shortestSeconds = -1;
    /// With a backslash at its end. What lies elsewhere is in no list, but playlists have all
    /// their songs. Empty for all music.
    std::u16string folder;
};

struct MusicGroup {
    /// Another one for each group; a playlist's path.
    std::u16string key;
    std::u16string name;
    std::vector<MusicPtr> files;
    bool isPlaylist = false;
    /// Has what lacks the tag.
    bool isUnknown = false;
    /// What tells it from another group of its name, which has other versions of its songs.
    std::u16string place;

    /// A playlist's in its own order, as far as they exist. Others by title.
    std::vector<MusicPtr> listedFiles() const;
};
using GroupPtr = std::shared_ptr<const MusicGroup>;

enum class GroupedBy { artist, album, genre };

/// By name, behind those of the unknown ones. Tags that say `unknownName` count as missing. Where
/// there are several versions of its songs, each has a group.
std::vector<GroupPtr> groupsOf(const MusicCache& cache, const MusicFilter& filter, GroupedBy tag,
                               std::u16string_view unknownName, const GenreTable& genres);
/// By name, and whole: whoever adds a playlist wants all its songs.
std::vector<GroupPtr> playlistsOf(const MusicCache& cache, const MusicFilter& filter = {});
/// By path, without playlists and copies.
std::vector<MusicPtr> songsOf(const MusicCache& cache, const MusicFilter& filter);

}  // namespace tovan::launcher
