#pragma once

#include <span>
#include <vector>

#include "launcher/finder/music/music_info.h"

/// Songs that are there more than once, as in a backup or in two formats.
namespace tovan::launcher {

/// Files with the same content are one song. Of those, the one stays that lies where people keep
/// the music that they work with: in their music folder, else in their home.
std::vector<MusicPtr> withoutCopies(std::vector<MusicPtr> files);

struct SongVersion {
    /// Another one for each.
    std::u16string key;
    /// Where it lies, or its format, to read. Empty for the first.
    std::u16string place;
    std::vector<MusicPtr> files;
};
/// The first has one take of each song: of those in the music folder, else of those in the home, a
/// Wave file, else the newest one. The other takes are versions of their own, one for each folder
/// or format. Takes have the same title, artist and album. What lies in one folder is no take of
/// its neighbours, unless its format is another one: an album may have several interludes.
std::vector<SongVersion> versionsOf(std::vector<MusicPtr> files);

/// For each file where it lies, to read, if others have its title: below the folder that they
/// share, and with the file's name only where another one lies beside it.
std::vector<std::u16string> tellingPlaces(std::span<const MusicPtr> files);

}  // namespace tovan::launcher
