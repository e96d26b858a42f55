#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/base/guid.h"

namespace tovan::launcher {

class TaskMgr;

/// When the session ends: keeps for the next start what nobody has read, and which tasks are cut
/// off in the middle of their work. `more` comes first.
void keepUntoldNews(TaskMgr& tasks, const std::vector<std::pair<GUID, std::u16string>>& more = {});
/// Once the launcher has started again.
void tellUntoldNews();

}  // namespace tovan::launcher
