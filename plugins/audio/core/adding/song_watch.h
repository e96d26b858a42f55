#pragma once

#include "platform/window/message_window.h"
#include "plugins/audio/core/recording/busy_state.h"
#include "plugins/audio/core/tracks/track_list.h"
#include "plugins/framework/disk_question.h"

namespace tovan::brantor {

/// Knows which songs of the list are there. Those of a project may be on a disk that is connected
/// later, and others go with theirs. So it looks again, unnoticed, when the user comes to the task,
/// and every few seconds while they see that some are missing.
class MissingSongs {
  public:
    struct Owner {
        /// Whether the rows keep still for nobody.
        std::function<bool()> mayChange;
        /// Songs have come or gone.
        std::function<void()> changed;
    };

    MissingSongs(const plugin::TaskHost& host, Compilation& disc, TrackList& list, BusyState& busy,
                 Owner owner);

    /// Before a recording, for what is back. Then `done` hears whether the user has waited for the
    /// disks.
    void lookAgain(std::function<void(bool waited)> done);
    bool isRunning() const { return isRunning_; }

  private:
    struct Findings {
        Compilation::Rows back;
        Compilation::Rows gone;
    };

    void watch();
    bool isWatched() const;
    void look();
    /// Runs in the background.
    Findings findings(BackgroundWork::Owner& owner, Compilation::Rows rows, bool readsTags) const;
    void take(const Findings& found, unsigned revision);

    Compilation& disc_;
    TrackList& list_;
    BusyState& busy_;
    const Owner owner_;
    bool isRunning_ = false;
    plugin::DiskQuestion disks_;
    bool wasWatched_ = false;
    std::optional<BackgroundWork> look_;
    MessageWindow clock_;
};

}  // namespace tovan::brantor
