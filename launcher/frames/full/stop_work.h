#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>

#include "launcher/core/tasks/task_news.h"

namespace tovan::launcher {

class TaskMgr;

/// Asks about the tasks at work whose user wants to close the program. "Stop" is what it is at the
/// Cancel button: the run ends there and then, whatever becomes of the closing. What has not begun,
/// or is done again at the next start, ends only together with the program. The former does not
/// begin to change a disc before that is decided.
///
/// A question holds up only the work that it is about: its user may leave it open over night.
class ClosingStops {
  public:
    explicit ClosingStops(TaskMgr& tasks) : tasks_(tasks) {}

    /// False when something is at work that cannot be stopped, which the user has been told.
    bool arePossible();
    /// Asks about each that a stop would take something from. False when one has to go on.
    bool areAgreed();
    /// What these say to their end is heard on the way out.
    const std::set<GUID>& stopped() const { return stopped_; }

  private:
    std::optional<TaskNews::Work> nextToAsk() const;
    bool ask(const TaskNews::Work& work);
    void drop(const TaskNews::Work& work);

    TaskMgr& tasks_;
    /// With what holds up those that have not begun.
    std::map<std::pair<GUID, StopCost>, std::shared_ptr<const void>> dropped_;
    std::set<GUID> stopped_;
};

/// Once nothing can keep the program open: stops all tasks, withdraws what they ask, and lets the
/// user read what they have to say to that. False when the message loop ends before.
bool endWork(TaskMgr& tasks);

}  // namespace tovan::launcher
