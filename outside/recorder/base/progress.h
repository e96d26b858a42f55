#pragma once

#include <chrono>
#include <cstdint>
#include <mutex>
#include <stop_token>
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
    void setFailure(Sense sense, bool whileReading, std::string reason);
    /// By its path on the host.
    void addChangedFile(std::string path);

    JobState state() const;
    std::vector<std::string> changedFiles() const;
    void cancel() { stop_.request_stop(); }
    bool cancelled() const { return stop_.stop_requested(); }
    /// For what may take long without any progress.
    std::stop_token stopToken() const { return stop_.get_token(); }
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
    std::stop_source stop_;
};

}  // namespace tovan::recorder
