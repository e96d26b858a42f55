#pragma once

#include <functional>
#include <map>
#include <memory>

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
    /// May open dialogs, and destroy the timer. False says that the run could not begin: it is
    /// then still owed, to the next timer.
    using Run = std::function<bool(const WorkItem& item)>;

    explicit ScheduleTimer(Run run);

  private:
    void poll();
    /// As it was before its next run was stored.
    std::optional<WorkItem> takeDueItem(FILETIME now);
    void putBack(const WorkItem& taken);

    WorkItems items_;
    std::shared_ptr<const Run> run_;
    /// Items whose new due time is not stored, lest they run at every poll.
    std::map<std::u16string, FILETIME> unsavedDue_;
    MessageWindow window_;
};

}  // namespace tovan
