#include "launcher/core/tasks/task_activation.h"

#include <algorithm>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/foundation/window_helpers.h"
#include "launcher/skin/xml_window.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

/// Notes its stack while it lives.
class [[nodiscard]] Busy {
  public:
    explicit Busy(std::vector<const void*>& stacks) : stacks_(stacks), own_(currentStack()) {
        stacks_.push_back(own_);
    }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;
    ~Busy() { stacks_.erase(std::ranges::find(stacks_, own_)); }

  private:
    std::vector<const void*>& stacks_;
    const void* const own_;
};

ref_ptr<MiniTask> movableWindow(const PluginTaskInfo& task) {
    return std::dynamic_pointer_cast<MiniTask>(task.window.lock());
}

HWND frameAround(TaskArea* area) {
    return area ? GetTopLevelWindow(area->areaWindow()) : HWND();
}

}  // namespace

bool TaskActivation::isCallerSwitching() const {
    return std::ranges::find(switches_, currentStack()) != switches_.end();
}

bool TaskActivation::activate(PluginTaskInfo* task, Mode mode) {
    const Busy busy(switches_);
    // What is queued was meant for the task that is about to be left.
    PumpMessages(0);
    if (!exchanging_.empty() || (task && !accepts(*task, mode))) return false;

    task = makeCurrent(task);
    enter(mode);
    if (task) notifier_.tell(task, prop::kActive, true);
    // The task or a listener may have gone on to another one.
    if (task && task == current_) show(*task);
    return true;
}

bool TaskActivation::accepts(const PluginTaskInfo& task, Mode mode) const {
    if (task.isCommandTask() || (&task == current_ && mode == mode_)) return false;
    return mode == Mode::mini ? task.HasMiniForm() : task.GetFullTask() != nullptr;
}

PluginTaskInfo* TaskActivation::makeCurrent(PluginTaskInfo* task) {
    const Busy busy(exchanging_);
    // Not the current one from here on: what it still shows while it is told stays hidden.
    PluginTaskInfo* const left = std::exchange(current_, nullptr);
    if (left) leave(*left);
    PluginTaskInfo* const earlier = std::exchange(previous_, left);
    current_ = task;
    if (task && task->window.expired()) makeWindow_(*task);
    if (task && task->window.expired()) {
        previous_ = earlier;
        current_ = nullptr;
    }
    return current_;
}

void TaskActivation::leave(const PluginTaskInfo& task) {
    if (const auto window = task.window.lock()) ShowWindow(*window, Show::hide);
    if (const auto window = movableWindow(task); window && mode_ == Mode::mini) {
        window->Deactivate();
    }
    notifier_.tell(&task, prop::kActive, false);
}

void TaskActivation::enter(Mode mode) {
    const Mode before = std::exchange(mode_, mode);
    if (current_ && mode == Mode::mini) {
        if (const auto window = movableWindow(*current_)) window->Activate();
    }
    if (mode != before) showFrame(mode);
}

void TaskActivation::show(const PluginTaskInfo& task) {
    const auto window = task.window.lock();
    const HubTaskUI* const ui = task.taskUI.get();
    const bool isUncovered = !ui || ui->IsNoPaneShowing();
    if (window && isUncovered) {
        EnableWindow(*window, !ui || ui->takesInput());
        ShowWindow(*window, Show::show);
    }
    if (shell_.taskView)
        shell_.taskView->SetDontDrawBackground(true, task.noBackground() && isUncovered);
}

void TaskActivation::showFrame(Mode mode) {
    HWND shown = frameAround(shell_.taskView.get());
    HWND hidden = frameAround(shell_.miniView.get());
    if (mode == Mode::mini) std::swap(shown, hidden);
    // In this order, so that the program is never without a window.
    EnableWindow(shown, true);
    ShowWindow(shown, Show::show);
    ShowWindow(hidden, Show::hide);
    EnableWindow(hidden, false);
    SetForegroundWindow(shown);
    notifier_.tell(current_, prop::kMiniMode, mode == Mode::mini);
}

}  // namespace tovan::launcher
