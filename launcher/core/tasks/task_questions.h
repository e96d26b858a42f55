#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "launcher/core/shell.h"
#include "launcher/core/tasks/task_activation.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

class HubProgressPane;

/// Nobody is asked about a task that is not on the screen. Who asks waits until the user has come
/// to it, and goes on afterwards with the task's own code; so no task may end meanwhile. No
/// question covers another: it waits for the answer to the one on the screen.
class TaskQuestions {
  public:
    /// A question can be given up when the program closes; news must be heard first.
    enum class Matter { question, news };
    /// Exists while a dialog of a task is open.
    class Asking;

    TaskQuestions(const TaskActivation& activation, const Shell& shell)
        : activation_(activation), shell_(shell) {}

    /// Handles messages until the user has gone to the task. False when the program ends first. It
    /// doesn't wait where the user cannot go there, or would not know: in a task switch, behind a
    /// dialog, in mini mode, and before the launcher is shown.
    bool waitForActivation(const GUID& task, Matter matter);
    /// Whether the user means to stop a run. It goes on meanwhile; what it asks for is given up
    /// with it.
    bool confirmStop(const GUID& task, const HubProgressPane& run);
    /// Before the program closes. False while anybody waits: the user is led to what must be heard;
    /// after questions that are given up, the frame is told to close once more.
    bool settle();
    /// During an inquiry among the tasks, the user is led to each that has something to ask.
    bool leadThrough(const std::function<bool()>& inquiry);

  private:
    struct Waiting {
        GUID task;
        Matter matter;
    };
    class Wait;

    bool hasCome(const GUID& task) const;
    /// False when the answer has stopped that task.
    bool waitForAnswer(const GUID& task) const;

    const TaskActivation& activation_;
    const Shell& shell_;
    /// The innermost last; the others cannot go on before it.
    std::vector<Waiting> waiting_;
    bool givenUp_ = false;
    bool leads_ = false;
    /// The innermost; none while nobody is asked.
    const Asking* asking_ = nullptr;
};

class TaskQuestions::Asking {
  public:
    /// `stops` is the task that a yes stops.
    explicit Asking(TaskQuestions& questions, std::optional<GUID> stops = {});
    Asking(const Asking&) = delete;
    ~Asking() { questions_.asking_ = outer_; }

    /// None until it is open.
    HWND dialog() const;
    bool stops(const GUID& task) const { return stops_ == task; }

  private:
    TaskQuestions& questions_;
    const Asking* const outer_;
    const HWND dialogBefore_;
    const std::optional<GUID> stops_;
};

}  // namespace tovan::launcher
