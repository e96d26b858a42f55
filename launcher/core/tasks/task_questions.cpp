#include "launcher/core/tasks/task_questions.h"

#include "launcher/core/suite.h"
#include "platform/dialogs/modal_run.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

namespace tovan::launcher {

class TaskQuestions::Wait {
  public:
    Wait(TaskQuestions& questions, const GUID& task) : questions_(questions), task_(task) {
        questions_.waiting_.push_back(task_);
        if (const auto& list = questions_.shell_.taskList) list->FlashTask(task_);
    }
    Wait(const Wait&) = delete;
    ~Wait() {
        if (const auto& list = questions_.shell_.taskList) list->StopFlashTask(task_);
        questions_.waiting_.pop_back();
    }

  private:
    TaskQuestions& questions_;
    const GUID task_;
};

bool TaskQuestions::hasCome(const GUID& task) const {
    // The small window has no list that could flash.
    const bool isMini = activation_.mode() == TaskActivation::Mode::mini;
    return isMini || (activation_.current() && activation_.current()->id() == task);
}

bool TaskQuestions::waitForActivation(const GUID& task) {
    // A switch or a dialog that is under way contains this call. It cannot end before it, and
    // keeps the user from going anywhere.
    const bool reachable = !activation_.isSwitching() && !GetSuite().IsMainWindowDisabled();
    if (reachable && !hasCome(task)) {
        const Wait wait(*this, task);
        if (!MessageLoop::runUntil([&] { return hasCome(task); })) return false;
    }
    MessageLoop::pump(0);
    return true;
}

bool TaskQuestions::leadThere() const {
    if (const HWND dialog = ModalRun::innermostDialog()) {
        SetForegroundWindow(dialog);
        return true;
    }
    if (waiting_.empty()) return false;
    if (const auto& list = shell_.taskList) list->SelectTask(waiting_.back());
    return true;
}

}  // namespace tovan::launcher
