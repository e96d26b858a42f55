#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "outside/recorder/base/progress.h"

namespace tovan::recorder {

/// Does one thing at a time on a thread of its own.
class Work {
  public:
    using Task = std::function<void(Progress&)>;

    Work() = default;
    /// Cancels what is still going on and waits for its end.
    ~Work();

    /// False while the last task still runs.
    bool start(Task task);
    void cancel();
    /// `running`, `done`, `cancelled` or why it failed.
    Result result() const { return result_; }
    JobState state() const;
    std::vector<std::string> changedFiles() const;

  private:
    void run(const Task& task, Progress& progress);

    std::unique_ptr<Progress> progress_ = std::make_unique<Progress>();
    std::atomic<Result> result_ = Result::done;
    std::thread thread_;
};

}  // namespace tovan::recorder
