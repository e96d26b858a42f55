#pragma once

#include <stop_token>

namespace tovan::launcher {

/// Shut while the launcher starts, so that background work which is in no hurry leaves the disk
/// and the cores to the main frame. A posted message cannot tell the end: the start runs messages.
class StartGate {
  public:
    StartGate();
    ~StartGate();
    StartGate(const StartGate&) = delete;
    StartGate& operator=(const StartGate&) = delete;

    /// Returns when there is none, or on a stop. Never for the user-interface thread.
    static void wait(const std::stop_token& stop);
};

}  // namespace tovan::launcher
