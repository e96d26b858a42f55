#pragma once

#include "plugins/audio/core/tracks/compilation.h"

namespace tovan {
class AudioCodecs;
class AudioReader;
}  // namespace tovan

/// What becomes of the files of a list. All of this looks at their disks, so it is for the
/// background.
namespace tovan::brantor {

/// Brings up to date what is known of a song's file, its state, and the texts that come from its
/// tags: what the user or a project has put in their place stays.
void lookAtSong(const AudioCodecs& codecs, Track& track);

/// Plays its last second, which a broken download lacks. GetLastError() says why it cannot.
bool playsToItsEnd(AudioReader& song);

/// The songs among `gone` that are in the folder under another name, by their places, and which of
/// `present` they are.
using Renamed = std::map<std::u16string, Track::Content>;
Renamed renamedAmong(std::span<const Track::Content> gone, std::span<const Track::Content> present);

/// Of a row that is a folder.
struct FolderNews {
    /// Missing no longer, or new in the folder.
    std::vector<Track::Content> come;
    /// The disc lacks them from now on, or for another reason than before.
    std::vector<Track::Content> gone;
    /// Nobody misses these. They are among `come`.
    Renamed renamed;
    /// Another program has written them anew.
    std::vector<Track::Content> changed;

    bool empty() const { return come.empty() && gone.empty() && changed.empty(); }
};

/// By their rows.
struct SongNews {
    /// As they are now.
    Compilation::Rows songs;
    std::map<int, FolderNews> folders;

    bool empty() const { return songs.empty() && folders.empty(); }
};

/// A folder has the files that are on the disc as its `contents`.
SongNews newsOf(const Compilation::Rows& rows, bool readsTags);

}  // namespace tovan::brantor
