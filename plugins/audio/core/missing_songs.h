#pragma once

#include "plugins/audio/core/busy_state.h"
#include "plugins/audio/core/track_list.h"
#include "plugins/framework/disk_question.h"

namespace tovan::brantor {

/// Looks again for what could not be found when a project was opened: its disk may be connected by
/// now, or its folder have its old name again.
class MissingSongs {
  public:
    MissingSongs(const plugin::TaskHost& host, const DiscKind& kind, TrackList& list,
                 BusyState& busy)
        : kind_(kind), list_(list), busy_(busy), disks_(host) {}

    /// When the list has what is back, `done` hears whether the user has waited for the disks.
    void lookAgain(std::function<void(bool waited)> done);
    bool isRunning() const { return isRunning_; }

  private:
    const DiscKind& kind_;
    TrackList& list_;
    BusyState& busy_;
    bool isRunning_ = false;
    plugin::DiskQuestion disks_;
};

}  // namespace tovan::brantor
