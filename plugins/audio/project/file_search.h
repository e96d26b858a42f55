#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <set>
#include <stop_token>
#include <tuple>
#include <vector>

#include "plugins/audio/core/tracks/track.h"

namespace tovan::brantor {

/// A song that is no longer where it was, or a folder. Sticks of one name have others at its path.
struct LostFile {
    std::u16string path;
    SongMark mark;

    friend bool operator<(const LostFile& one, const LostFile& other) {
        const auto key = [](const LostFile& file) {
            return std::tie(file.path, file.mark.sample, file.mark.folder);
        };
        return key(one) < key(other);
    }
};
using LostFiles = std::set<LostFile>;

/// A folder from which something is missing.
struct LostFolder {
    std::u16string path;
    /// As its mark has it.
    std::uint64_t itself = 0;
    /// Tells those apart of which nobody knows that.
    int number = 0;

    friend auto operator<=>(const LostFolder&, const LostFolder&) = default;
};
/// What is missing from each: the marks of songs, by their places in it.
using LostFolders = std::map<LostFolder, std::map<std::u16string, SongMark>>;

/// Where they are now.
using MovedFiles = std::map<LostFile, std::u16string>;

/// Other folders that have a copy of each song that is missing from one.
struct FolderCopies {
    std::vector<std::u16string> folders;
    /// Those have the time of each song. Else they were written later, and may be another version.
    bool areExact = true;
};

struct FoundFiles {
    /// The very files and folders.
    MovedFiles moved;
    /// For songs whose folders have other paths: what has their names in there, whatever it is.
    MovedFiles places;
    /// By the folders from which something is missing. None before the search is complete, since a
    /// better one may still be met.
    std::map<LostFolder, FolderCopies> copies;
    /// Else the others may merely not have been met in time.
    bool isComplete = false;
    /// The mount points of disks that have not answered. What was not found may be there.
    std::vector<std::u16string> silentDisks;
};

/// One that may have what is lost. It is searched on a thread of its own, since it may be asleep or
/// out of reach.
struct SearchedDisk {
    std::string mountPoint;
    /// The folders below which to look, nearest first. Asks that disk alone, and may outlive the
    /// search.
    std::function<std::vector<std::string>()> folders;
    /// Nobody waits longer for its next answer.
    std::chrono::seconds longestSilence;
};

/// Looks on all of these disks at once, on each no longer than that since its first answer. What is
/// found on one needs no answer of another. What is `known` already is another file, even if both
/// are alike.
FoundFiles findFiles(const std::vector<SearchedDisk>& disks, const LostFiles& lost,
                     const LostFolders& lostFrom, const std::set<std::u16string>& known,
                     std::chrono::seconds longest, const std::stop_token& stop);

}  // namespace tovan::brantor
