#include "launcher/frames/task_list/task_marks.h"

#include <algorithm>

#include "launcher/core/task_objects/hub_task_ui.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/hubcontrols/hub_category.h"

namespace tovan::launcher {

void markInTaskList(TaskListView& list, const HubTaskUI& task, NotifierType kind, PropertyId id) {
    const GUID& guid = task.Get()->guid;
    const HubProgressPane& progress = task.progressPane();
    const bool complete = task.completePane().isShown();

    if (kind == NotifierType::progressPane) {
        if (id == progress_prop::kShown) list.SetTaskMark(guid, progress.isShown() || complete);
        if (progress.isShown()) {
            const LONG percent = progress.GetLong(progress_prop::kPercent);
            list.SetTaskValue(guid, std::min(percent, LONG{HubCategory::kFinished - 1}));
        }
    } else if (kind == NotifierType::completePane && id == complete_prop::kShown && complete) {
        list.SetTaskValue(guid, HubCategory::kFinished);
        list.SetTaskMark(guid, true);
    } else if (kind == NotifierType::errorPane && id == error_prop::kShown &&
               task.errorPane().isShown()) {
        list.SetTaskValue(guid, 0);
        list.SetTaskMark(guid, false);
    }
}

void flashCallingTasks(HubCategory& category, const TaskMgr& tasks) {
    for (int i = 0; const auto task = category.GetItemTaskID(i); ++i) {
        category.FlashTask(*task, tasks.isCalling(*task));
    }
}

}  // namespace tovan::launcher
