#pragma once

#include <span>
#include <vector>

#include "launcher/finder/music/music_info.h"

/// Songs that are there more than once, as in a backup or in two formats. Only files with the same
/// content are one song: of others that look alike, each may be the take that somebody wants.
namespace tovan::launcher {

enum class AlikeBy {
    /// Title and length, which is all that a list shows.
    look,
    /// These and the tags. Movements of a work may well share all but their length. Without a
    /// title, which may be "Track 1" on any CD, only copies are one song.
    song,
};
/// The places of files that are alike, together.
std::vector<std::vector<std::size_t>> alikeAmong(std::span<const MusicPtr> files, AlikeBy by);

/// What tells the path from the others, in as few folders as will do: "Music" for
/// "~/Music/Tide/1.mp3" beside "~/Backup/May/Music/Tide/1.mp3".
std::u16string tellingPart(std::u16string_view path, std::span<const std::u16string> others);

/// The songs of a group as one folder has them.
struct SongVersion {
    /// Empty for the one that has all songs that are there only once.
    std::u16string folder;
    /// What tells it from the others, to read; empty for an only one.
    std::u16string place;
    std::vector<MusicPtr> files;
};

/// None has a song twice, as far as folders and types tell them apart. Those that have nothing of
/// their own are left out. Of two equal ones, that in the first of the folders `originals` stays.
std::vector<SongVersion> versionsOf(std::vector<MusicPtr> files,
                                    std::span<const std::u16string> originals);
/// Where people keep the music that they work with. Each with a backslash at its end.
const std::vector<std::u16string>& foldersOfOriginals();

}  // namespace tovan::launcher
