#pragma once

#include <algorithm>

#include "plugins/audio/core/tracks/row_counts.h"
#include "plugins/audio/core/tracks/song_news.h"
#include "plugins/audio/core/tracks/track_view.h"

namespace tovan::brantor {

/// The tracks, and the only writer to the list view and to the disc, which it keeps in step. Rows
/// whose files are missing are in the list alone.
class TrackList {
  public:
    TrackList(const plugin::TaskHost& host, Compilation& disc)
        : disc_(disc), view_(host, disc, tracks_) {}

    const std::vector<Track>& tracks() const { return tracks_; }
    int count() const { return static_cast<int>(tracks_.size()); }
    bool has(int row) const { return row >= 0 && row < count(); }
    /// Such as a folder.
    bool IsRowWithoutFile(int row) const { return has(row) && !tracks_[row].hasFile(); }
    /// Tracks from CDs are not: their files last only as long as the rows. Of the rest, `changed`
    /// takes the place of what the list has.
    std::vector<Track> savableTracks(const Compilation::Rows& changed = {}) const;
    TrackView& view() { return view_; }
    const TrackView& view() const { return view_; }

    /// What the disc has of them, in its order.
    std::vector<Track> tracksOnDisc() const;
    /// What it lacks of the project.
    std::vector<MissingSong> missingSongs() const;
    RowCounts counts() const { return countRows(tracks_); }
    /// For newsOf().
    Compilation::Rows rowsWithFiles() const;
    /// The list and the disc go on with the files as they are now. Whether its project has to be
    /// saved for that: it names the paths, while tags are read anew whenever it is opened.
    bool follow(const SongNews& news);
    /// The project counts as changed until its file is written anew, with all that its tracks know
    /// of their texts by now.
    void leaveOlderProject();
    /// A recording has found that it cannot have these files.
    void giveUp(const std::map<std::u16string, SongState>& refused);
    /// Another one after each change.
    unsigned revision() const { return revision_; }

    enum class From { user, project };
    /// False when it has become a problem instead, as one that comes as missing is already. What a
    /// project names stays a row all the same.
    bool insert(int row, Track track, From from, Problems& problems);
    /// Puts files into a row that is a folder.
    void fill(int row, std::span<const Track::Content> contents, From from, Problems& problems);
    /// A folder's project no longer holds what is missing in it.
    void forgetMissing(int row);
    /// Once a folder has got all of its files: without any song, the disc gets nothing of it.
    void leaveOutWithoutSongs(int row);
    /// Those that have the places of others, with where these are that were added. Empty for what
    /// is nowhere.
    FoundSongs exchangedFolders() const;
    /// The user means those that are in their places.
    void acceptFolders(const FoundSongs& folders);
    /// They mean those that they have added, as far as these were found. The next look has them.
    void chooseAddedFolders(const FoundSongs& folders);
    /// The project is saved in another folder than before.
    void settleWithProject(const std::u16string& then, const std::u16string& today);
    /// The user has been told what has left its folders.
    void forgetTakenOut();
    /// Those that hold something else by now, and are nowhere else.
    FoundSongs changedSongs() const;
    /// Older files have their places.
    FoundSongs outdatedSongs() const { return foundWhere(&Track::hasOlderFile); }
    /// Other files have their places.
    FoundSongs displacedSongs() const { return foundWhere(&Track::isDisplaced); }
    /// Only these copies are left.
    FoundSongs copies() const { return foundWhere(&Track::hasCopy); }
    /// What the row of a replaced song becomes if its user takes what has its place.
    struct Successor {
        bool isOtherSong = false;
        std::u16string title;
    };
    Successor successorOf(const Track& replaced) const;
    /// The user has chosen what was found. The next look has it.
    void chooseFound(const FoundSongs& songs);
    /// The user has chosen what these replaced files hold now. The next look finds them there.
    /// What was typed stays with the same song, while another one brings its own texts.
    void choosePresentFiles(const FoundSongs& songs);
    /// By what its user has made of it.
    void replace(int row, Track track);
    void erase(int row);
    /// Whether some were on the disc with a folder that has left the list since. The next look
    /// finds them.
    bool hasUnsettled() const;
    /// Moves it to the place of its neighbour.
    void SwapRows(int row, int other);
    void clear();

    /// The row that the preview is at. It follows its track; -1 stands before the first, and
    /// kNoPreview in no place from which another song would follow.
    int previewRow() const { return preview_; }
    static constexpr int kNoPreview = -2;
    void setPreview(int row, bool playing);

  private:
    void unsettleMerged();
    FoundSongs foundWhere(bool (Track::*isMeant)() const) const;
    void follow(int row, Track song);
    void follow(int row, const FolderNews& news);
    /// To other paths.
    void move(int row, Track track);
    /// Where it is refused, it becomes a problem and a song that the disc lacks.
    void addToDisc(int place, Track& track, Problems& problems);
    int rowOnDisc(int row) const {
        return static_cast<int>(std::count_if(tracks_.begin(), tracks_.begin() + row,
                                              [](const Track& each) { return !each.isMissing(); }));
    }

    Compilation& disc_;
    std::vector<Track> tracks_;
    unsigned revision_ = 0;
    TrackView view_;
    int preview_ = kNoPreview;
    bool playing_ = false;
};

}  // namespace tovan::brantor
