#pragma once

#include <functional>
#include <string>
#include <vector>

#include "launcher/core/tasks/task_listeners.h"
#include "launcher/skin/bitmap_element.h"

namespace tovan::launcher {

class HubCategory;
class HubTaskUI;
class TaskListView;
class TaskMgr;

/// Also behind its page, where it does what nobody has asked it for.
bool isAtWork(const HubTaskUI& task);
/// Has the list show what a task has just reported: how far it is, or that it is done.
void markInTaskList(TaskListView& list, const HubTaskUI& task, NotifierType kind, PropertyId id);
/// Those of the category, as long as they have something to tell, with the sign of their outcome.
void flashCallingTasks(HubCategory& category, TaskMgr& tasks);
/// For a button that leads to some of the tasks: whether they have something to tell, whether that
/// is only good news, and whether one of them asks something. Null when they have nothing.
ref_ptr<BitmapElement> newsDot(TaskMgr& tasks,
                               const std::function<bool(const GUID& task)>& leadsTo);
/// Each task that has something to tell, with its headline: the most pressing first, and of equals
/// the newest. Empty when all was seen.
std::vector<std::u16string> headlines(TaskMgr& tasks,
                                      const std::function<bool(const GUID& task)>& leadsTo);

}  // namespace tovan::launcher
