#pragma once

#include <functional>
#include <vector>

#include "platform/system/processes.h"
#include "platform/window/message_window.h"

namespace tovan::launcher {

/// Polls the programs that the launcher has started and tells of the end of each, on the thread
/// that made it. Those that outlive it run on.
class CSpawnedApplicationTracker {
  public:
    explicit CSpawnedApplicationTracker(std::function<void()> onProcessEnded)
        : onProcessEnded_(std::move(onProcessEnded)) {}

    void Add(const Process& process);

  private:
    void pollLater();
    void Poll();

    std::function<void()> onProcessEnded_;
    std::vector<Process> running_;
    MessageWindow timer_;
};

}  // namespace tovan::launcher
