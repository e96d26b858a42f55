#pragma once

#include "plugins/framework/task_host.h"

namespace tovan::brantor {

/// How busy the task shows itself with work of its own. Sections of it may be nested.
class BusyState {
  public:
    /// While the engine runs, that run marks the task.
    BusyState(const plugin::TaskHost& host, std::function<bool()> isEngineRunning)
        : host_(host), isEngineRunning_(std::move(isEngineRunning)) {}

    void SetBusy(bool enter);
    /// The finder's work, which holds up nobody: only the mouse shows it.
    void setFinderBusy(bool busy);
    /// A section in which the task's window takes no input.
    void lock(bool locked);
    bool isLocked() const { return sections_ > 0; }
    /// Once a run of the engine has ended, which leaves the task unmarked.
    void show() const;

  private:
    void SetRunning(bool running) const;

    const plugin::TaskHost& host_;
    const std::function<bool()> isEngineRunning_;
    int sections_ = 0;
    bool isFinderBusy_ = false;
    HWND focusBeforeLock_;
};

}  // namespace tovan::brantor
