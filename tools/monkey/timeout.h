#pragma once

#include <chrono>

namespace tovan::monkey {

/// Lasts for many tries and for a long time, so that a busy machine does not exhaust it.
class Timeout {
  public:
    /// Counts a try.
    bool runsOut() {
        if (tries_++ == 0) first_ = Clock::now();
        return tries_ > kTries && Clock::now() - first_ > kTime;
    }

  private:
    using Clock = std::chrono::steady_clock;
    static constexpr int kTries = 2000;
    static constexpr std::chrono::seconds kTime{60};

    int tries_ = 0;
    Clock::time_point first_;
};

}  // namespace tovan::monkey
