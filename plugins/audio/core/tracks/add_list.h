#pragma once

#include <stop_token>

#include "plugins/audio/core/tracks/file_types.h"
#include "plugins/audio/core/tracks/track.h"

namespace tovan {
struct IDataObject;
}

/// From what the user hands over to the tracks that are meant. Any thread may call these.
namespace tovan::brantor {

/// Paths, each followed by "|". The sound finder also groups them: <DIR name="Live">a|b|</DIR>.
std::vector<Track> SplitList(std::u16string_view addList);
std::u16string joinList(const std::vector<std::u16string>& paths);
/// Of the files, or the sound finder's items, that a drag or the clipboard carries.
std::u16string addListOf(IDataObject& data);

struct AddRules {
    TypeMask accepted = 0;
    /// Else they stand for the files in them.
    bool keepsFolders = false;
    /// For the files of folders and playlists. More than that, and nothing is added.
    std::size_t room = std::numeric_limits<std::size_t>::max();
};

struct Gathered {
    std::vector<Track> tracks;
    /// Tracks of audio CDs, which have to be extracted first.
    std::vector<std::u16string> cdTracks;
    Problems problems;
};

/// Expands playlists and folders in their places, and sorts out what is missing or no audio.
Gathered gather(std::vector<Track> given, const AddRules& rules, const std::stop_token& stop = {});

}  // namespace tovan::brantor
