#pragma once

#include <string>

namespace tovan::launcher {

class TaskMgr;

/// What nobody has read before a session ended. It stays on the disk until somebody has confirmed
/// it, however many sessions that takes.
class UntoldNews {
  public:
    UntoldNews();

    /// When the session ends, or would end if nothing held it up: keeps for the next start what
    /// nobody has read, and which tasks are cut off in the middle of their work.
    void keep(TaskMgr& tasks);
    /// The session goes on.
    void forget();
    /// Once the launcher has started again.
    void tell();

  private:
    void store() const;

    std::u16string ofEarlierSessions_;
    std::u16string ofThisSession_;
};

}  // namespace tovan::launcher
