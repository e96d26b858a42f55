#pragma once

#include <vector>

#include "launcher/core/shell.h"
#include "launcher/core/tasks/task_activation.h"

namespace tovan::launcher {

/// Nobody is asked about a task that is not on the screen. Who asks waits until the user has come
/// to it, and goes on afterwards with the task's own code; so no task may end meanwhile.
class TaskQuestions {
  public:
    TaskQuestions(const TaskActivation& activation, const Shell& shell)
        : activation_(activation), shell_(shell) {}

    /// Flashes the task in the list and handles messages until the user has gone there. False when
    /// the program ends first. It doesn't wait where the user cannot go there, or would not know:
    /// in a task switch, behind a dialog, and in mini mode.
    bool waitForActivation(const GUID& task);
    /// Whether anybody waits for an answer. The user is led to the one that can be answered first.
    bool leadThere() const;

  private:
    class Wait;

    bool hasCome(const GUID& task) const;

    const TaskActivation& activation_;
    const Shell& shell_;
    /// The innermost last; the others cannot go on before it.
    std::vector<GUID> waiting_;
};

}  // namespace tovan::launcher
