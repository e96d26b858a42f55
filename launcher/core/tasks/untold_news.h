#pragma once

namespace tovan::launcher {

class TaskMgr;

/// When the session ends: keeps for the next start what nobody has read, and which tasks are cut
/// off in the middle of their work.
void keepUntoldNews(TaskMgr& tasks);
/// Once the launcher has started again.
void tellUntoldNews();

}  // namespace tovan::launcher
