#include "launcher/frames/task_list/task_marks.h"

#include "launcher/core/tasks/task_element.h"
#include "launcher/frames/task_list/task_list_view.h"
#include "launcher/hubapi/hub_task_ui.h"

namespace tovan::launcher {

void markInTaskList(TaskListView& list, const HubTaskUI& task, bool isCurrent, NotifierType kind,
                    PropertyId id) {
    constexpr int kAllDone = 100;
    const GUID& guid = task.Get()->guid;
    const HubProgressPane& progress = task.progressPane();
    const bool complete = task.completePane().isShown();

    if (kind == NotifierType::taskUI && id == TPBT_FlashTask) {
        task.GetBool(TPBT_FlashTask) ? list.FlashTask(guid) : list.StopFlashTask(guid);
    } else if (kind == NotifierType::progressPane) {
        if (id == progress_prop::kShown) list.SetTaskMark(guid, progress.isShown() || complete);
        if (progress.isShown()) list.SetTaskValue(guid, progress.GetLong(progress_prop::kPercent));
    } else if (kind == NotifierType::completePane && id == complete_prop::kShown && complete) {
        list.SetTaskValue(guid, kAllDone);
        list.SetTaskMark(guid, true);
    } else if (kind == NotifierType::errorPane && id == error_prop::kShown &&
               task.errorPane().isShown()) {
        list.SetTaskValue(guid, 0);
        list.SetTaskMark(guid, false);
        if (!isCurrent) list.FlashTask(guid);
    }
}

}  // namespace tovan::launcher
