/*
 * Holds back a dialog about a task until the user can see that task and answer. mayAsk() is the
 * test, built on isFree(), isCovered() and isClosing(); waitForActivation() handles messages until
 * it passes or isWithdrawn() makes the question pointless. giveUp() withdraws whatever is not
 * news, and leads_ lets a waiting caller bring its task forward itself.
 */
#include "launcher/core/tasks/task_questions.h"

#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/foundation/scoped_flag.h"
#include "platform/dialogs/modal_run.h"
#include "platform/window/input.h"
#include "platform/window/message_loop.h"
#include "platform/window/window.h"

namespace tovan::launcher {

bool TaskQuestions::isCovered(const GUID& task) const {
    // The start reopens projects before the frame is shown.
    const HWND frame = GetSuite().GetMainWindow();
    // A frame that does not exist yet covers nothing; one that exists but is hidden does.
    return (frame && !IsWindowVisible(frame)) ||
           (task == kLauncherItself ? ModalRun::openDialog() : ModalRun::dialogInTheWay());
}

bool TaskQuestions::isClosing() const {
    // During an inquiry the closing does not count, or a question asked because of it would wait
    // for its own end.
    return !leads_ && shell_.projectFrame && shell_.projectFrame->isClosing();
}

bool TaskQuestions::isFree(const GUID& task, const void* stack) const {
    const bool isInTheWay =
        stack && (isUserOccupied() || isClosing() || IsIconic(GetSuite().GetMainWindow()));
    return activation_.isInFront(task) && !activation_.isSwitching() && !isCovered(task) &&
           !isInTheWay;
}

bool TaskQuestions::mayAsk(const GUID& task) const {
    // What has called here on its stack cannot end before, and keeps the user from going anywhere.
    const bool isHeldUp =
        activation_.isCallerSwitching() ||
        (!currentStack() && (isCovered(task) || GetSuite().IsMainWindowDisabled()));
    return isHeldUp || isFree(task, currentStack());
}

bool TaskQuestions::isWithdrawn(const GUID& task, Matter matter) const {
    if (matter == Matter::news) return false;
    const PluginTaskInfo* const info = catalog_.FindTaskInfo(task);
    const bool isStopping = info && info->taskUI && info->taskUI->progressPane().isShown() &&
                            info->taskUI->progressPane().GetBool(progress_prop::kAborted);
    return givenUp_ || isStopping;
}

bool TaskQuestions::waitForActivation(const GUID& task, Matter matter,
                                      const std::function<bool()>& matters) {
    const auto isPointless = [&] { return (matters && !matters()) || isWithdrawn(task, matter); };
    // The stack is captured once, so the test judges for the caller that waits, wherever it is
    // evaluated.
    const auto isOver = [&, stack = currentStack()] {
        return isFree(task, stack) || isPointless();
    };
    do {
        if (!mayAsk(task)) {
            if (leads_ && !currentStack() && shell_.taskList) shell_.taskList->SelectTask(task);
            if (!MessageLoop::runUntil(isOver)) return false;
            comesByItself();
        }
        // What was clicked before comes first, and the user sees the task before a dialog covers
        // it.
        if (!MessageLoop::pump(0) || isPointless()) return false;
    } while (!mayAsk(task));
    if (task != kLauncherItself) ModalRun::clearWay();
    return true;
}

bool TaskQuestions::leadToDialog() const {
    const HWND dialog = ModalRun::openDialog();
    if (dialog) SetForegroundWindow(dialog);
    return bool(dialog);
}

bool TaskQuestions::leadThrough(const std::function<bool()>& inquiry) {
    // leads_ holds only while the inquiry runs.
    const ScopedFlag leading(leads_);
    return inquiry();
}

}  // namespace tovan::launcher
