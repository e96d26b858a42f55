#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include "outside/recorder/values.h"

namespace tovan::recorder {

/// Where a job tells how far it is, while others ask and may want it to end.
class Progress {
  public:
    void begin(Stage stage, std::uint64_t total);
    /// So many blocks more. Throws a Failure once the job shall end.
    void advance(std::uint64_t blocks);
    void setDone(std::uint64_t blocks);
    /// A track, or a file with its path on the host.
    void setItem(std::uint32_t number, std::string path = {});
    void setFailure(Sense sense, bool whileReading);
    /// By its path on the host.
    void addChangedFile(std::string path);

    JobState state() const;
    std::vector<std::string> changedFiles() const;
    void cancel() { cancelled_ = true; }
    bool cancelled() const { return cancelled_; }
    void throwIfCancelled() const;

  private:
    using Clock = std::chrono::steady_clock;

    void measure(std::uint64_t done);

    mutable std::mutex changing_;
    JobState state_;
    std::string path_;
    std::vector<std::string> changedFiles_;
    Clock::time_point marked_{};
    std::uint32_t doneAtMark_ = 0;
    std::atomic<bool> cancelled_ = false;
};

}  // namespace tovan::recorder
