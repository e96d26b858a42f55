#include "launcher/core/tasks/task_questions.h"

#include <algorithm>

#include "launcher/core/suite.h"
#include "launcher/dialogs/stop_question.h"
#include "launcher/foundation/scoped_flag.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/modal_run.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

namespace tovan::launcher {

class TaskQuestions::Wait {
  public:
    Wait(TaskQuestions& questions, Waiting what) : questions_(questions) {
        questions_.waiting_.push_back(what);
    }
    Wait(const Wait&) = delete;
    ~Wait() {
        questions_.waiting_.pop_back();
        if (questions_.waiting_.empty() && std::exchange(questions_.givenUp_, false)) {
            PostMessage(GetSuite().fullFrameWindow(), WM_CLOSE);
        }
    }

  private:
    TaskQuestions& questions_;
};

TaskQuestions::Asking::Asking(TaskQuestions& questions, std::optional<GUID> stops)
    : questions_(questions),
      outer_(std::exchange(questions.asking_, this)),
      dialogBefore_(ModalRun::innermostDialog()),
      stops_(stops) {}

HWND TaskQuestions::Asking::dialog() const {
    const HWND innermost = ModalRun::innermostDialog();
    return innermost == dialogBefore_ ? HWND() : innermost;
}

bool TaskQuestions::hasCome(const GUID& task) const {
    // The small window has no list that could flash.
    const bool isMini = activation_.mode() == TaskActivation::Mode::mini;
    return isMini || (activation_.current() && activation_.current()->id() == task);
}

bool TaskQuestions::waitForActivation(const GUID& task, Matter matter) {
    // A switch or a dialog that is under way contains this call. It cannot end before it, and
    // keeps the user from going anywhere. So does a frame that is not shown yet: the start reopens
    // projects before.
    const HWND frame = GetSuite().fullFrameWindow();
    const bool isStarting = frame && !IsWindowVisible(frame);
    const bool reachable =
        !activation_.isSwitching() && !GetSuite().IsMainWindowDisabled() && !isStarting;
    if (reachable && !hasCome(task)) {
        const Wait wait(*this, {task, matter});
        if (leads_ && shell_.taskList) shell_.taskList->SelectTask(task);
        // What a question that was given up has led to. Other questions wait around this.
        if (matter == Matter::news && std::exchange(givenUp_, false))
            PostMessage(GetSuite().fullFrameWindow(), WM_CLOSE);
        const bool goesOn = MessageLoop::runUntil([&] { return givenUp_ || hasCome(task); });
        if (!goesOn || givenUp_) return false;
    }
    MessageLoop::pump(0);
    return waitForAnswer(task) || matter == Matter::news;
}

bool TaskQuestions::waitForAnswer(const GUID& task) const {
    const HWND dialog = asking_ ? asking_->dialog() : HWND();
    const ModalRun* const run = ModalRun::of(dialog);
    if (!run) return true;
    MessageLoop::runUntil([&] { return run->result() || !IsWindow(dialog); });
    // It closes only when this call has returned to it.
    ShowWindow(dialog, Show::hide);
    return !(asking_->stops(task) && run->result() == IDYES);
}

bool TaskQuestions::confirmStop(const GUID& task, const HubProgressPane& run) {
    const Asking asking(*this, task);
    return askWhetherToStop(run);
}

bool TaskQuestions::settle() {
    if (const HWND dialog = ModalRun::innermostDialog()) {
        SetForegroundWindow(dialog);
        return false;
    }
    if (waiting_.empty()) return true;
    givenUp_ = !std::ranges::count(waiting_, Matter::news, &Waiting::matter);
    const auto& list = shell_.taskList;
    if (!givenUp_ && list) list->SelectTask(waiting_.back().task);
    return false;
}

bool TaskQuestions::leadThrough(const std::function<bool()>& inquiry) {
    const ScopedFlag leading(leads_);
    return inquiry();
}

}  // namespace tovan::launcher
