#pragma once

#include "launcher/core/tasks/task_listeners.h"

namespace tovan::launcher {

class HubCategory;
class HubTaskUI;
class TaskListView;
class TaskMgr;

/// Has the list show what a task has just reported: how far it is, or that it is done.
void markInTaskList(TaskListView& list, const HubTaskUI& task, NotifierType kind, PropertyId id);
/// Those of the category, as long as they have something to tell.
void flashCallingTasks(HubCategory& category, const TaskMgr& tasks);

}  // namespace tovan::launcher
