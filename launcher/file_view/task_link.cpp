/*
 * Finds the task in whose window the view stands and passes the view's events on to it through the
 * task manager. Without such a window tasks_ stays null, the notices do nothing and
 * WaitForCurrentTask() answers true at once.
 */
#include "launcher/file_view/task_link.h"

#include "launcher/core/suite.h"
#include "launcher/core/task_window/xml_plugin_task_window.h"
#include "launcher/core/tasks/task_element.h"
#include "launcher/core/tasks/task_mgr.h"
#include "launcher/core/tasks/task_properties.h"

namespace tovan::launcher::file_view {

TaskLink::TaskLink(XMLWindow& view) {
    if (const XMLPluginTaskWindow* const window = FindPluginTaskWindow(view.parent())) {
        tasks_ = GetSuite().GetTaskMgr().get();
        task_ = window->task().guid;
    }
}

void TaskLink::containerChanged() const {
    if (tasks_) tasks_->NotifyTask(task_, prop::kContainerChange);
}

void TaskLink::addingFailed() const {
    if (tasks_) tasks_->NotifyTask(task_, prop::kContainerOverflow);
}

void TaskLink::folderShown(std::u16string_view folder) const {
    if (!tasks_) return;
    // Set before the notice, so that the task finds the folder there when it is told.
    tasks_->SetString(prop::kFolderShown, folder);
    tasks_->NotifyTask(task_, prop::kFolderShown);
}

bool TaskLink::WaitForCurrentTask() const {
    if (!tasks_) return true;
    // Has to be a named object, so that it lasts until the wait has returned.
    const TaskNews::Asking waiting(tasks_->news(), task_, TaskNews::Kind::question);
    return tasks_->WaitForTaskActivation(task_);
}

TaskLink::Activity::Activity(const TaskLink& link, Work work)
    : link_(link), work_(static_cast<LONG>(work)) {
    tell(work_, prop::kContainerChangeBegin);
}

TaskLink::Activity::~Activity() {
    tell(-work_, prop::kContainerChangeEnd);
}

// Adds to the number that is there instead of replacing it: a listing within an adding makes it 1,
// 5, 1, 0. The number changes before the notice, at the end as well as at the beginning.
void TaskLink::Activity::tell(LONG change, Property<void> event) const {
    if (!link_.tasks_) return;
    // The sum of those under way, which end in any order.
    link_.tasks_->SetLong(prop::kFileViewActivity,
                          link_.tasks_->GetLong(prop::kFileViewActivity) + change);
    link_.tasks_->NotifyTask(link_.task_, event);
}

}  // namespace tovan::launcher::file_view
