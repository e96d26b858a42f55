#pragma once

#include <functional>
#include <map>

#include "platform/scheduler/work_items.h"
#include "platform/window/message_window.h"

namespace tovan {

/// The task scheduler's service, for as long as this object lives: it hands the enabled work items
/// to `run` when they are due, from the message loop of its thread.
///
/// It polls the wall clock every minute, because timers stand still while the machine sleeps and
/// know nothing of a clock that is set. However many runs were missed, one is made up.
class ScheduleTimer {
  public:
    /// May open dialogs, and destroy the timer.
    using Run = std::function<void(const WorkItem& item)>;

    explicit ScheduleTimer(Run run);

  private:
    void poll();
    std::optional<WorkItem> takeDueItem(FILETIME now);

    WorkItems items_;
    Run run_;
    /// Items whose new due time could not be stored, lest they run at every poll.
    std::map<std::u16string, FILETIME> unsavedDue_;
    MessageWindow window_;
};

}  // namespace tovan
