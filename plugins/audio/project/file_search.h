#pragma once

#include <chrono>
#include <map>
#include <set>
#include <stop_token>

#include "plugins/audio/core/tracks/track.h"

namespace tovan::brantor {

/// A song that is no longer where it was, or a folder, by its mark.
struct LostFile {
    std::u16string path;
    SongMark mark;
    SongState state;

    friend bool operator<(const LostFile& one, const LostFile& other) {
        return one.path < other.path;
    }
};
using LostFiles = std::set<LostFile>;

/// What is missing from each folder: the marks of songs, by their places in it.
using LostFolders = std::map<std::u16string, std::map<std::u16string, SongMark>>;

/// By the old paths of the files.
using MovedFiles = std::map<std::u16string, std::u16string>;

struct FoundFiles {
    /// The very files and folders.
    MovedFiles moved;
    /// For songs whose folders have other paths: what has their names in there, whatever it is.
    MovedFiles places;
    /// By folders from which something is missing: others that have a copy of each of those songs,
    /// with its size, its time and its sound. None before the search is complete, since a better
    /// one may still be met.
    std::map<std::u16string, std::vector<std::u16string>> copies;
    /// Else the others may merely not have been met in time.
    bool isComplete = false;
};

/// Looks below these folders, one after the other, and no longer than that. What is `known` already
/// is another file, even if both are alike.
FoundFiles findFiles(const std::vector<std::string>& folders, const LostFiles& lost,
                     const LostFolders& lostFrom, const std::set<std::u16string>& known,
                     std::chrono::seconds longest, const std::stop_token& stop);

}  // namespace tovan::brantor
