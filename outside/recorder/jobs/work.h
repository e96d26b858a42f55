#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "outside/recorder/base/progress.h"
#include "platform/system/pending_answer.h"

namespace tovan::recorder {

/// Does one thing at a time on a thread of its own. A disk that no longer answers may keep that for
/// as long as it likes, so who stops a task lets go of it after a moment, and it goes on alone
/// until it finds that nobody wants its result. So it owns all that it uses. Only one that has a
/// real unit at work (Progress::Hold) is waited for.
class Work {
  public:
    using Task = std::function<void(Progress&)>;

    Work() = default;
    /// Cancels what is still going on.
    ~Work();

    /// False while the last task still runs.
    bool start(Task task);
    void cancel() { run_.load()->progress->cancel(); }
    /// Whether it waits for goAhead().
    bool asks() const { return run_.load()->progress->asks(); }
    void goAhead() { run_.load()->progress->goAhead(); }
    void putOff() { run_.load()->progress->putOff(); }
    /// `running`, `done`, `cancelled` or why it failed. What is let go of is done if only its disk
    /// has yet to say so. An end that was told once stays.
    Result result() const;
    /// Nothing of the last task goes on, not even alone.
    bool hasEnded() const { return run_.load()->hasEnded; }
    JobState state() const { return run_.load()->progress->state(); }
    std::vector<std::string> changedFiles() const { return run_.load()->progress->changedFiles(); }

  private:
    struct Run {
        explicit Run(Result now) : result(now), hasEnded(now != Result::running) {}

        /// The first counts, be it the task's own end or that somebody has let go of it.
        void settle(Result how) {
            Result open = Result::running;
            result.compare_exchange_strong(open, how);
        }

        const std::shared_ptr<Progress> progress = std::make_shared<Progress>();
        std::atomic<Result> result;
        std::atomic<bool> hasEnded;
    };

    static void run(Task task, Run& run);

    std::atomic<std::shared_ptr<Run>> run_ = std::make_shared<Run>(Result::done);
    PendingAnswer<void> thread_;
};

}  // namespace tovan::recorder
