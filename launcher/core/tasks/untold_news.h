#pragma once

namespace tovan::launcher {

class TaskMgr;

/// When the session ends, or would end if nothing held it up: keeps for the next start what nobody
/// has read, and which tasks are cut off in the middle of their work.
void keepUntoldNews(TaskMgr& tasks);
/// The session goes on.
void forgetUntoldNews();
/// Once the launcher has started again.
void tellUntoldNews();

}  // namespace tovan::launcher
