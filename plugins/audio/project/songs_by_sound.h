#pragma once

#include <map>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "plugins/audio/project/file_search.h"

namespace tovan::brantor {

/// What a folder has of a song that was in there, or in the one of which it is a copy.
struct SongInFolder {
    /// Where it is by its name.
    std::u16string place{};
    /// Whether anything is there.
    bool hasFile = false;
    /// Files with its sound, whatever they are called.
    std::set<std::u16string> copies{};
};

struct FileOfSong {
    /// Empty where it is nowhere.
    std::u16string path{};
    /// That has its name, but this its sound: it may have been edited beside its backup, or renamed
    /// before another one got its name. Only its user knows.
    std::u16string other{};

    friend bool operator==(const FileOfSong&, const FileOfSong&) = default;
};

/// Which file each of these songs of one folder is. Who puts in another song renumbers those behind
/// it, so the sound tells that before the name, and what has the sound of one song never stands in
/// for another.
std::vector<FileOfSong> filesBySound(std::span<const SongInFolder> songs);

using FilesOfSongs = std::map<LostFile, FileOfSong>;

/// The same for songs in any folders, whose `places` are known by their names. It looks at the
/// disks.
FilesOfSongs findBySound(const MovedFiles& places);

}  // namespace tovan::brantor
