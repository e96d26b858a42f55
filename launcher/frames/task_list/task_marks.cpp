#include "launcher/frames/task_list/task_marks.h"

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/hubcontrols/hub_category.h"

namespace tovan::launcher {

void markInTaskList(TaskListView& list, const HubTaskUI& task, NotifierType kind, PropertyId id) {
    const GUID& guid = task.Get()->guid;
    const HubProgressPane& progress = task.progressPane();
    const std::optional<Outcome> outcome = task.outcome();

    const bool isEnd = (kind == NotifierType::completePane && id == complete_prop::kShown) ||
                       (kind == NotifierType::errorPane && id == error_prop::kShown);
    if (kind == NotifierType::progressPane) {
        if (id == progress_prop::kShown) list.SetTaskMark(guid, progress.isShown() || outcome);
        if (progress.isShown()) {
            list.SetTaskValue(guid, progress.GetLong(progress_prop::kPercent));
        }
    } else if (isEnd && outcome) {
        list.SetTaskOutcome(guid, *outcome);
    }
}

void flashCallingTasks(HubCategory& category, const TaskMgr& tasks) {
    for (int i = 0; const auto task = category.GetItemTaskID(i); ++i) {
        category.FlashTask(*task, tasks.isCalling(*task));
    }
}

}  // namespace tovan::launcher
