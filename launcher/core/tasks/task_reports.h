#pragma once

#include "launcher/core/tasks/task_listeners.h"

namespace tovan::launcher {

class TaskNews;

/// Enters in the news what a plug-in has just said of its task: that it works, that it wants to be
/// looked at, or how its run has ended.
void reportNews(TaskNews& news, NotifierType kind, const GUID& task, const PropBag& bag,
                PropertyId id);

}  // namespace tovan::launcher
