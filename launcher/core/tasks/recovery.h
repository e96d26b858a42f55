#pragma once

#include <optional>
#include <string_view>

#include "platform/base/guid.h"

/// Unsaved projects outlive a session that ends without a question: by SIGTERM, a lost display or a
/// log-off that insists. They wait beside the settings, and are reopened, still unsaved, at every
/// start until the user has saved them or given them up. Room for them is kept on the disk.
namespace tovan::launcher {

class PropBag;
class TaskMgr;

/// Whether the task with these properties has work that no project file holds.
bool isUnsaved(const PropBag& taskUI);

/// Asks and tells nothing.
void keepUnsavedProjects(TaskMgr& tasks);
/// The answer is one of the tasks that have got theirs back.
std::optional<GUID> recoverProjects(TaskMgr& tasks);

/// The task has got its project back, but could not open it in the end. The user hears where it is.
void setRecoveryCopyAside(TaskMgr& tasks, const GUID& task);
/// Whether this file is such a copy. People would not find what they save beside it.
bool isSetAside(std::u16string_view project);
/// The task's project has been saved, or has given way to another.
void dropRecoveryCopy(TaskMgr& tasks, const GUID& task);
void dropRecoveryCopies(TaskMgr& tasks);

}  // namespace tovan::launcher
