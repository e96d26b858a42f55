#pragma once

#include "plugins/audio/core/tracks/compilation.h"

namespace tovan {
class AudioCodecs;
}

/// What becomes of the files of a list. All of this looks at their disks, so it is for the
/// background.
namespace tovan::brantor {

class SongMarks;

/// Brings up to date what is known of a song's file, and the texts that come from its tags: what
/// the user or a project has put in their place stays. Says what is wrong with the file, if
/// anything.
HRESULT lookAtSong(const AudioCodecs& codecs, Track& track);

/// The rows of whose files there is news. Those of a folder name only the files that it is about.
struct SongNews {
    /// No longer missing. Of a folder, what its `missing` names.
    Compilation::Rows back;
    /// The same for what has gone since.
    Compilation::Rows gone;
    /// Another program has written them anew. Of a folder, they are its `contents`.
    Compilation::Rows changed;

    bool empty() const { return back.empty() && gone.empty() && changed.empty(); }
};

/// A folder has the files that are on the disc as its `contents`.
SongNews newsOf(const Compilation::Rows& rows, bool readsTags, SongMarks& marks);

}  // namespace tovan::brantor
