#pragma once

#include <chrono>

#include "platform/window/message_window.h"
#include "plugins/audio/core/recording/busy_state.h"
#include "plugins/audio/core/tracks/track_list.h"
#include "plugins/framework/disk_question.h"

namespace tovan::brantor {

/// Where the songs of this task's project may be.
SongPlaces songPlaces(const plugin::TaskHost& host);

/// Keeps the list up to date with its files: a disk is connected or taken away, and other programs
/// cut, retag, move and delete songs. So it looks at them every few seconds while the task is on
/// the screen, in whichever window, unnoticed, and once more before a recording.
class SongWatch {
  public:
    struct Owner {
        /// Whether the rows keep still for nobody.
        std::function<bool()> mayChange;
        /// There was news. `ofProject`: a project says something else by that.
        std::function<void(bool ofProject)> changed;
    };

    SongWatch(const plugin::TaskHost& host, Compilation& disc, TrackList& list, BusyState& busy,
              Owner owner);

    /// The user comes to the task, or leaves it.
    void setSeen(bool isSeen) { isSeen_ = isSeen; }
    /// For a recording. `done` hears whether the user has waited for the disks.
    void lookNow(std::function<void(bool waited)> done);
    bool isRunning() const { return isRunning_; }
    /// A project was opened, and nobody has waited for a long search.
    void searchOnce() { searches_ = true; }

  private:
    using Clock = std::chrono::steady_clock;

    /// What a look in the background needs.
    struct Watched {
        Compilation::Rows rows;
        bool readsTags;
        SongPlaces places;
    };

    Watched watched() const;
    void watch();
    void look();
    void take(const SongNews& news);

    const plugin::TaskHost& host_;
    const bool readsTags_;
    TrackList& list_;
    BusyState& busy_;
    const Owner owner_;
    bool isSeen_ = false;
    bool isRunning_ = false;
    plugin::DiskQuestion disks_;
    /// What was looked at last, in that revision of the list.
    std::shared_ptr<const Watched> watched_;
    unsigned revision_ = 0;
    /// The next look searches for all that is missing.
    bool searches_ = false;
    /// Around what was missing at the last look.
    std::optional<SearchGround> ground_;
    std::optional<BackgroundWork> look_;
    /// Looks at thousands of songs are farther apart.
    Clock::time_point next_;
    MessageWindow clock_;
};

}  // namespace tovan::brantor
