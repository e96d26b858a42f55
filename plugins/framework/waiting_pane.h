#pragma once

#include <functional>

#include "platform/window/message_window.h"
#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// Has the user see what a task waits for, and give up there. What is over before anybody could
/// read it shows nothing.
class WaitingPane {
  public:
    using Text = std::function<ProgressText()>;

    /// The text may change meanwhile. `givenUp` is called once, and may end this object.
    WaitingPane(const TaskHost& host, Text text, std::function<void()> givenUp);
    WaitingPane(const WaitingPane&) = delete;
    ~WaitingPane();

    /// For whoever hears that the wait is over: the user may have been faster.
    bool isGivenUp() const { return host_.panes().isAborted(); }

  private:
    void show();

    const TaskHost& host_;
    const Text text_;
    const std::function<void()> givenUp_;
    bool isShown_ = false;
    MessageWindow clock_;
};

/// For a call that has its client wait in its own way: dispatches messages until there is an
/// answer, or the user has given up in the pane that the task shows.
void awaitAnswer(const TaskHost& host, const std::function<bool()>& hasAnswered);

}  // namespace tovan::plugin
