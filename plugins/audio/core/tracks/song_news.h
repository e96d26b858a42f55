#pragma once

#include "plugins/audio/core/tracks/compilation.h"

namespace tovan {
class AudioCodecs;
}

/// What becomes of the files of a list. All of this looks at their disks, so it is for the
/// background.
namespace tovan::brantor {

class SongMarks;

/// Brings up to date what is known of a song's file, its state, and the texts that come from its
/// tags: what the user or a project has put in their place stays. Says what is wrong with the file,
/// if anything.
HRESULT lookAtSong(const AudioCodecs& codecs, Track& track);

/// Of a row that is a folder.
struct FolderNews {
    /// Missing no longer, or new in the folder.
    std::vector<Track::Content> come;
    std::vector<Track::Content> gone;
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
SongNews newsOf(const Compilation::Rows& rows, bool readsTags, SongMarks& marks);

}  // namespace tovan::brantor
