#pragma once

#include <functional>

#include "launcher/core/shell.h"
#include "launcher/core/tasks/task_activation.h"
#include "launcher/core/tasks/task_catalog.h"

namespace tovan::launcher {

/// Nobody is asked about a task that is not on the screen, nor over another dialog. Who asks waits
/// until the user has come to the task, and goes on afterwards with the task's own code; so no task
/// may end meanwhile. All wait side by side: the one whose task the user goes to is next.
class TaskQuestions {
  public:
    /// A question can be given up when the program closes; news must be heard first.
    enum class Matter { question, news };

    TaskQuestions(const TaskCatalog& catalog, const TaskActivation& activation, const Shell& shell)
        : catalog_(catalog), activation_(activation), shell_(shell) {}

    /// Whether a dialog of the task may open now. It also does where the caller cannot wait: in a
    /// task switch, in a handler of another dialog, and before the launcher is shown.
    bool mayAsk(const GUID& task) const;
    /// Handles messages until the user has gone to the task. False for a question that is
    /// withdrawn: it `matters` no longer, its run is being stopped, or the program ends.
    bool waitForActivation(const GUID& task, Matter matter,
                           const std::function<bool()>& matters = {});
    /// Before the program closes: leads the user to an open dialog. False when there is none.
    bool leadToDialog() const;
    /// The program ends: what waits to be asked, and whatever would follow, is withdrawn.
    void giveUp() { givenUp_ = true; }
    bool isGivenUp() const { return givenUp_; }
    /// During an inquiry among the tasks, the user is led to each that has something to ask.
    bool leadThrough(const std::function<bool()>& inquiry);
    bool isLeading() const { return leads_; }

  private:
    /// By a dialog, or because the launcher is not shown yet.
    bool isCovered(const GUID& task) const;
    /// Between two questions about that, too.
    bool isClosing() const;
    /// The user is at the task and can answer. Whoever has a stack of its own also lets them finish
    /// a text that they are writing, a choice from a menu or a list, or the closing of the program.
    bool isFree(const GUID& task, const void* stack) const;
    bool isWithdrawn(const GUID& task, Matter matter) const;

    const TaskCatalog& catalog_;
    const TaskActivation& activation_;
    const Shell& shell_;
    bool givenUp_ = false;
    bool leads_ = false;
};

}  // namespace tovan::launcher
