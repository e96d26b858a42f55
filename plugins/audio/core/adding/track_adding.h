#pragma once

#include <deque>

#include "plugins/audio/core/adding/song_watch.h"
#include "plugins/audio/core/adding/staged_tracks.h"
#include "plugins/audio/core/adding/track_adder.h"
#include "plugins/audio/core/recording/burn_flow.h"
#include "plugins/audio/core/recording/busy_state.h"

namespace tovan::brantor {

/// All ways in which music comes into the list. What is handed over while something is being added
/// waits its turn; tracks of CDs become files first. All of this returns at once.
class TrackAdding {
  public:
    static constexpr int kAtEnd = -1;
    struct Owner {
        /// The list has changed. `ofProject`: it is no longer what its project has saved.
        std::function<void(bool ofProject)> changed;
        /// Something has begun or ended.
        std::function<void()> UpdateControls;
    };

    TrackAdding(const plugin::TaskHost& host, Compilation& disc, TrackList& list, BusyState& busy,
                const BurnFlow& burn, Owner owner);

    void setSeen(bool isSeen) { songs_.setSeen(isSeen); }
    bool isRunning() const { return isAdding() || isExtracting() || songs_.isRunning(); }
    bool isAdding() const { return adder_.has_value(); }
    bool isExtracting() const { return staged_.isRunning(); }

    void AddFiles(std::u16string_view addList, int position = kAtEnd);
    void BrowseAndAddFiles();
    void browseAndAddFolder();
    void PasteFiles(int position);
    void OnDrop(IDataObject& data, POINT at);
    /// Not `opened` when the user has cancelled.
    using ProjectEnded = std::function<void(bool opened)>;
    using ProjectRows = std::function<std::vector<Track>(BackgroundWork::Owner&)>;
    /// `rows` runs in the background.
    void addProject(ProjectRows rows, ProjectEnded ended);
    /// Brings the list up to date with its files: before a recording, and for each answer to a
    /// question about them. It waits its turn. `done` is not called when the user has not waited
    /// for the disks.
    void lookAtSongs(std::function<void()> done);
    /// The same in the middle of one, when nothing else is under way.
    void lookWhileRecording(std::function<void(bool waited)> done) {
        songs_.lookNow(std::move(done));
    }
    /// Other work of the task has ended, for which what was handed over has waited.
    void goOn() { addNext(); }

  private:
    struct Addition {
        TrackAdder::Source source;
        int position = kAtEnd;
        /// Only for a project.
        ProjectEnded projectEnded;
    };

    /// Nobody works with the rows, nor shows what has become of them.
    bool keepsStill() const;
    void add(Addition addition);
    void addNext();
    void finishAdding(TrackAdder::Result result, const ProjectEnded& projectEnded);
    void extract(std::vector<std::u16string> cdTracks);
    void addExtracted(std::vector<Track> tracks);

    const plugin::TaskHost& host_;
    Compilation& disc_;
    TrackList& list_;
    BusyState& busy_;
    const BurnFlow& burn_;
    const Owner owner_;
    StagedTracks staged_;
    SongWatch songs_;
    /// The list as long as it is that of one project.
    std::shared_ptr<const TrackList> project_;
    std::deque<Addition> waiting_;
    std::deque<std::function<void()>> waitingLooks_;
    std::optional<TrackAdder> adder_;
};

}  // namespace tovan::brantor
