#pragma once

#include <map>
#include <memory>

#include "launcher/core/tasks/stop_cost.h"
#include "platform/base/guid.h"

namespace tovan::launcher {

class TaskMgr;

/// What its user has said about the tasks at work since they wanted to close the program. The tasks
/// go on meanwhile, since something else may still keep it open, but none begins to change a disc.
class StopConsent {
  public:
    explicit StopConsent(TaskMgr& tasks) : tasks_(tasks) {}

    /// Asks about each that a stop would take something from, unless it was asked before. False
    /// when one has to go on, which the user has decided or been told. When it is true, all of them
    /// may be stopped as they are now.
    bool isGiven();

  private:
    bool covers(const GUID& task) const;
    bool ask(const GUID& task);

    TaskMgr& tasks_;
    /// A run that spoils a disc by now needs another consent than before.
    std::map<GUID, StopCost> agreed_;
    std::map<GUID, std::shared_ptr<const void>> questions_;
};

/// Once nothing can keep the program open: stops all tasks, withdraws what they ask, and lets the
/// user read what they have to say to that. False when the message loop ends before.
bool endWork(TaskMgr& tasks);

}  // namespace tovan::launcher
