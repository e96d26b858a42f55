#include "launcher/frames/full/stop_work.h"

#include <algorithm>
#include <iterator>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/run_status.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/base/format.h"
#include "platform/base/text.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

using Activity = TaskNews::Activity;

/// %1: the product, %2: the tasks.
constexpr int kCannotStop = 41117;

bool isStopping(const HubProgressPane& run) {
    return run.GetBool(progress_prop::kAborted);
}

/// Erasing a disc cannot be stopped, nor can a command that has not shown yet what it waits for.
bool canStop(const HubProgressPane& run) {
    return run.isShown() && (isStopping(run) || mayCancel(run));
}

bool stopsUnasked(const HubProgressPane& run) {
    return isStopping(run) || run.hasFlag(PSFT_DontShowCancelPrompt);
}

bool stop(TaskMgr& tasks, const GUID& task) {
    HubProgressPane& run = tasks.GetTaskUI(task)->progressPane();
    // It asks about "this task", and may have something to say in the end.
    if (!tasks.IsCurrentTask(task) && tasks.shell().taskList)
        tasks.shell().taskList->SelectTask(task);
    if (!isStopping(run)) {
        if (tasks.sendCommand(task, kCancelRequest))
            run.abort();
        else if (run.isShown())
            return false;
    }
    const TaskNews& news = tasks.news();
    return MessageLoop::runUntil(
        [&] { return !news.isAtWork(task) && news.activity(task) == Activity::rests; });
}

/// The engine may also be busy without a task.
void tellRefusal(const TaskMgr& tasks, const std::vector<GUID>& goingOn) {
    const std::u16string product = GetSuite().GetConfig()->GetProductName();
    std::vector<std::u16string> names;
    for (const GUID& task : goingOn) {
        if (const auto* element = tasks.GetFullTaskElement(task))
            names.push_back(element->displayName);
    }
    ShowAppMessageBox(
        names.empty() ? FormatMessage(LoadResString(text::kCloseRefused), {product})
                      : FormatMessage(LoadResString(kCannotStop), {product, joined(names, u"\n")}));
}

}  // namespace

bool stopWork(TaskMgr& tasks) {
    const auto runOf = [&](const GUID& task) -> const HubProgressPane& {
        return tasks.GetTaskUI(task)->progressPane();
    };
    while (tasks.activity() >= Activity::works) {
        const std::vector<GUID> atWork = tasks.news().tasksAtWork();
        std::vector<GUID> goingOn;
        std::ranges::copy_if(atWork, std::back_inserter(goingOn),
                             [&](const GUID& task) { return !canStop(runOf(task)); });
        if (atWork.empty() || !goingOn.empty()) {
            tellRefusal(tasks, goingOn);
            return false;
        }
        // Whoever decides that one goes on keeps those that would have stopped unasked.
        const auto asks = std::ranges::find_if_not(atWork, stopsUnasked, runOf);
        if (!stop(tasks, asks == atWork.end() ? atWork.front() : *asks)) return false;
    }
    return true;
}

}  // namespace tovan::launcher
