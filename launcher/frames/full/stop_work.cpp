#include "launcher/frames/full/stop_work.h"

#include <algorithm>

#include "launcher/core/config/config.h"
#include "launcher/core/suite.h"
#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/foundation/texts.h"
#include "launcher/frames/run_status.h"
#include "launcher/skin/centered_message_box.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/window/message_loop.h"

namespace tovan::launcher {
namespace {

using Activity = TaskNews::Activity;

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

}  // namespace

bool stopWork(TaskMgr& tasks) {
    const auto runOf = [&](const GUID& task) -> const HubProgressPane& {
        return tasks.GetTaskUI(task)->progressPane();
    };
    while (tasks.activity() >= Activity::works) {
        const std::vector<GUID> atWork = tasks.news().tasksAtWork();
        if (atWork.empty() || !std::ranges::all_of(atWork, canStop, runOf)) {
            ShowAppMessageBox(FormatMessage(LoadResString(text::kCloseRefused),
                                            {GetSuite().GetConfig()->GetProductName()}));
            return false;
        }
        // Whoever decides that one goes on keeps those that would have stopped unasked.
        const auto asks = std::ranges::find_if_not(atWork, stopsUnasked, runOf);
        if (!stop(tasks, asks == atWork.end() ? atWork.front() : *asks)) return false;
    }
    return true;
}

}  // namespace tovan::launcher
