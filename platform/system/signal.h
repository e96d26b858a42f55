#pragma once

#include <chrono>
#include <condition_variable>
#include <mutex>

namespace tovan {

/// Tells other threads that something has happened; they may also wait before it does. Threads
/// themselves, critical sections and counters are those of the standard library, and a thread whose
/// end is awaited for a limited time is a std::future from std::async.
class Signal {
  public:
    /// An automatic one lets a single waiting thread go on and is down again; a manual one lets all
    /// pass until it is reset.
    enum class Reset { automatic, manual };

    explicit Signal(Reset reset, bool set = false) : reset_(reset), set_(set) {}

    void set();
    void reset();

    void wait();
    /// False when it was not set in time.
    bool wait(std::chrono::milliseconds limit);

  private:
    void taken() {
        if (reset_ == Reset::automatic) set_ = false;
    }

    const Reset reset_;
    std::mutex mutex_;
    std::condition_variable changed_;
    bool set_;
};

}  // namespace tovan
