#pragma once

#include <set>
#include <stop_token>

#include "platform/system/tree_walk.h"
#include "plugins/audio/core/tracks/compilation.h"
#include "plugins/audio/project/song_search.h"

namespace tovan {
class AudioCodecs;
}  // namespace tovan

/// What becomes of the files of a list. All of this looks at their disks, so it is for the
/// background.
namespace tovan::brantor {

/// Brings up to date what is known of a song's file, its state, and the texts that come from its
/// tags: what the user or a project has put in their place stays.
void lookAtSong(const AudioCodecs& codecs, Track& track);

/// Of a row that is a folder.
struct FolderNews {
    /// Missing no longer, or new in the folder.
    std::vector<Track::Content> come;
    /// The disc lacks them from now on, or for another reason than before.
    std::vector<Track::Content> gone;
    /// Another program has written them anew.
    std::vector<Track::Content> changed;
    /// They no longer belong to any music there, so the disc does without them. Nobody misses them.
    std::vector<Track::Content> unwanted{};
    /// The mount point of the one that keeps silent and has what is gone, if there is any.
    std::u16string silentDisk{};

    bool empty() const {
        return come.empty() && gone.empty() && changed.empty() && unwanted.empty();
    }
};

/// By their rows.
struct SongNews {
    /// As they are now.
    Compilation::Rows songs;
    std::map<int, FolderNews> folders;
    /// What was chosen is there again, while these have something else. What that means for them,
    /// followMovedFiles() finds out.
    std::set<int> back;
    /// With other paths than before. A folder has all of its files as its `contents`.
    Compilation::Rows moved;

    bool empty() const { return songs.empty() && folders.empty() && moved.empty(); }
};

/// A folder has the files that are on the disc as its `contents`. There is no news of what lies on
/// disks that keep silent.
SongNews newsOf(const Compilation::Rows& rows, bool readsTags);
/// Adds that a disc has to do without such songs. Their disks get the time to wake up before.
void awaitDisksOf(const Compilation::Rows& rows);
void leaveOutSilent(SongNews& news, const Compilation::Rows& rows);
/// Whether what a row is depends on another one that has changed. Its own file has not, so no news
/// tells that: it is `merged` with a folder that no longer has its songs, or its path leads to what
/// has come into the list since, or is there no more.
bool hasLostItsPlace(const SongNews& news, const Compilation::Rows& rows);
/// Adds to such news what has become of files that are missing by them.
void followMovedFiles(SongNews& news, const Compilation::Rows& rows, bool readsTags,
                      const SongPlaces& today, std::chrono::seconds longest = kPatience,
                      const std::stop_token& stop = {});

/// The disks that are there, and the folders that are left around what is missing. With others, a
/// search may find what the last one did not: a disk is back, and music has other names there.
struct SearchGround {
    std::vector<std::string> disks;
    std::set<FileId> folders;

    friend bool operator==(const SearchGround&, const SearchGround&) = default;
};
SearchGround searchGroundOf(const Compilation::Rows& rows);

}  // namespace tovan::brantor
