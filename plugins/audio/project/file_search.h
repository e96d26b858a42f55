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
    /// What a folder held.
    std::vector<Track::Content> contents{};

    friend bool operator<(const LostFile& one, const LostFile& other) {
        return one.path < other.path;
    }
};
using LostFiles = std::set<LostFile>;

/// By the old paths of the files.
using MovedFiles = std::map<std::u16string, std::u16string>;

struct FoundFiles {
    MovedFiles moved;
    /// By the old paths of folders: others of the same name, where some of their songs may be as
    /// they were in them.
    std::map<std::u16string, std::vector<std::u16string>> namesakes;
    /// Else the others may merely not have been met in time.
    bool isComplete = false;
};

/// Looks for the very files below these folders, one after the other, whatever their names are by
/// now, and no longer than that. What is `known` already is another file, even if both are alike.
FoundFiles findFiles(const std::vector<std::string>& folders, const LostFiles& lost,
                     const std::set<std::u16string>& known, std::chrono::seconds longest,
                     const std::stop_token& stop);

}  // namespace tovan::brantor
