#pragma once

#include <algorithm>
#include <deque>
#include <optional>

#include "platform/base/types.h"

namespace tovan::ferrow {

/// In place of a schedule's id
inline constexpr LONG kNoSchedule = -1;
inline constexpr LONG kManualRun = -2;

/// Whose turn it is: one backup runs at a time, and schedules wait in the order of their arrival.
class BackupQueue {
  public:
    /// kNoSchedule when nothing runs.
    LONG running() const { return running_; }

    /// True when it is its turn now. Else a schedule waits, once; a manual run does not.
    bool enter(LONG id) {
        if (running_ == kNoSchedule) {
            running_ = id;
            return true;
        }
        if (id != kManualRun && id != running_ && !std::ranges::count(waiting_, id))
            waiting_.push_back(id);
        return false;
    }

    /// The run is over. Answers whose turn it is now.
    std::optional<LONG> leave() {
        running_ = kNoSchedule;
        if (waiting_.empty()) return {};
        running_ = waiting_.front();
        waiting_.pop_front();
        return running_;
    }

  private:
    LONG running_ = kNoSchedule;
    std::deque<LONG> waiting_;
};

}  // namespace tovan::ferrow
