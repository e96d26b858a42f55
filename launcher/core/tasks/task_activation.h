#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "launcher/core/shell.h"
#include "launcher/core/tasks/task_news.h"
#include "launcher/core/tasks/task_notifier.h"

namespace tovan::launcher {

/// Which task is active and in which mode, and the way from one to the next.
class TaskActivation {
  public:
    enum class Mode { full, mini };
    /// Gives a task its window, unless that fails.
    using MakeWindow = std::function<void(PluginTaskInfo&)>;

    TaskActivation(TaskNotifier& notifier, const Shell& shell, MakeWindow makeWindow)
        : notifier_(notifier), shell_(shell), makeWindow_(std::move(makeWindow)) {}

    PluginTaskInfo* current() const { return current_; }
    PluginTaskInfo* previous() const { return previous_; }
    /// The one that the user has before them; none while the small window offers a choice instead.
    PluginTaskInfo* inFront() const {
        return mode_ == Mode::mini && offersChoice_ ? nullptr : current_;
    }
    bool isInFront(const GUID& task) const {
        return task == kLauncherItself || (inFront() && inFront()->id() == task);
    }
    /// Whether that is new.
    bool setOffersChoice(bool offers) { return std::exchange(offersChoice_, offers) != offers; }
    Mode mode() const { return mode_; }
    bool isSwitching() const { return !switches_.empty(); }
    /// Whether the caller is called by a switch, which cannot end before it.
    bool isCallerSwitching() const;

    /// False, and nothing changes, for a task that cannot be shown in that mode or is shown in it
    /// already. Null leaves no task active, and so does one whose window cannot be made.
    bool activate(PluginTaskInfo* task, Mode mode);
    /// Shows the frame of that mode in the place of the other.
    void showFrame(Mode mode);
    /// Nobody is told.
    void forget() { current_ = previous_ = nullptr; }

  private:
    bool accepts(const PluginTaskInfo& task, Mode mode) const;
    /// Returns the task, or null when it gets no window.
    PluginTaskInfo* makeCurrent(PluginTaskInfo* task);
    void leave(const PluginTaskInfo& task);
    void enter(Mode mode);
    void show(const PluginTaskInfo& task);

    TaskNotifier& notifier_;
    const Shell& shell_;
    const MakeWindow makeWindow_;
    PluginTaskInfo* current_ = nullptr;
    PluginTaskInfo* previous_ = nullptr;
    Mode mode_ = Mode::full;
    bool offersChoice_ = false;
    /// The stacks of those under way.
    std::vector<const void*> switches_;
    /// One task is half left or the next half made; no further switch can begin from there.
    std::vector<const void*> exchanging_;
};

}  // namespace tovan::launcher
