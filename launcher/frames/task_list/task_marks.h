#pragma once

#include "launcher/core/tasks/task_listeners.h"

namespace tovan::launcher {

class HubTaskUI;
class TaskListView;

/// Has the list show what a task has just reported: how far it is, that it is done, or that it
/// wants the user.
void markInTaskList(TaskListView& list, const HubTaskUI& task, bool isCurrent, NotifierType kind,
                    PropertyId id);

}  // namespace tovan::launcher
