#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <exception>
#include <memory>
#include <mutex>
#include <optional>
#include <stop_token>
#include <string>
#include <utility>
#include <vector>

#include "outside/recorder/values.h"
#include "platform/system/disk_look.h"

namespace tovan::recorder {

/// Where a job tells how far it is, while others ask and may want it to end.
class Progress : public std::enable_shared_from_this<Progress> {
  public:
    Progress() = default;
    /// For work of this job that takes no step of it: only its end and its looks are those of the
    /// job, which it may outlive.
    std::shared_ptr<Progress> unwatched() const;
    /// An erase begins only with the owner's go-ahead, like any other change of a disc.
    void begin(Stage stage, std::uint64_t total);
    /// So many blocks more. Throws a Failure once the job shall end.
    void advance(std::uint64_t blocks);
    void setDone(std::uint64_t blocks);
    /// A unit has every block and now brings its disc to the end, or a file is whole and takes its
    /// place: a wish to stop comes too late from here on. Throws when it came before.
    void beginClosing();
    /// A failure that leaves its scope ends the closing right there. What follows, such as removing
    /// what is left of a file, may take a disk as long as it likes.
    class Attempt {
      public:
        explicit Attempt(Progress& progress) : progress_(progress) {}
        Attempt(const Attempt&) = delete;
        ~Attempt();

      private:
        Progress& progress_;
        const int failures_ = std::uncaught_exceptions();
    };
    /// Nobody waits for the job any more, so it stands in nobody's way. True when it was closing,
    /// and is as good as done.
    bool giveUp();
    /// No way leads back but setWithdrawn(): a disc that was erased for a recording is not
    /// formatted from new. Waits for the owner's go-ahead before the first.
    void setFate(DiscFate fate);
    /// Nothing stops that. What the job tells of its failure stays what it was before.
    void beginWithdrawing(std::uint64_t total);
    /// The disc has been found blank again.
    void setWithdrawn();
    /// Has the job wait for goAhead() before it changes a disc.
    void askFirst();
    /// Whether it waits now.
    bool asks() const;
    void goAhead();
    /// The owner's user has yet to decide.
    void putOff();
    /// Before setFate(), for what cannot wait there any more, or has to know how long that took.
    /// Throws when the owner has the job end instead. From the go-ahead on the job is at `next`, so
    /// that nobody offers to stop what nothing stops any more. True when that was put off: somebody
    /// may have changed the disc by then.
    bool awaitGoAhead(std::optional<Stage> next = {}, DiscFate fate = DiscFate::unchanged);
    /// A track, or a file with its path on the host.
    void setItem(std::uint32_t number, std::string path = {});
    /// `path` is the file that has failed, if that is known better than by setItem().
    void setFailure(Sense sense, bool whileReading, std::string reason, std::string path = {});
    /// By its path on the host.
    void addChangedFile(std::string path);
    /// For all that reads files of the job, on whatever thread. What its own thread writes, they
    /// know by writeInto().
    const DiskLooks& looks() const { return looks_; }

    JobState state() const;
    std::vector<std::string> changedFiles() const;
    void cancel();
    bool cancelled() const { return stop_.stop_requested(); }
    /// For what may take long without any progress.
    std::stop_token stopToken() const { return stop_.get_token(); }
    void throwIfCancelled() const;

    /// While it exists, nobody lets go of the job: it has a real unit at work, whose disc must come
    /// to a proper end. It cannot begin once the job shall end.
    class Hold {
      public:
        explicit Hold(Progress& progress);
        Hold(const Hold&) = delete;
        ~Hold();

      private:
        Progress& progress_;
    };
    /// Whether the job was to end so long ago, and has nothing but a disk that could keep it.
    bool isOverdue(std::chrono::milliseconds timeout) const;

  private:
    using Clock = std::chrono::steady_clock;

    Progress(DiskLooks looks, std::stop_source stop)
        : looks_(std::move(looks)), stop_(std::move(stop)) {}
    void enter(Stage stage, std::uint64_t total);
    void measure(std::uint64_t done);

    mutable std::mutex changing_;
    JobState state_;
    /// Where the recording has broken off, once its disc is made blank again.
    std::optional<JobState> brokenOff_;
    std::string path_;
    std::vector<std::string> changedFiles_;
    const DiskLooks looks_;
    Clock::time_point marked_{};
    std::uint32_t doneAtMark_ = 0;
    bool asksFirst_ = false;
    bool asks_ = false;
    bool wasPutOff_ = false;
    /// What the job will do once it has the go-ahead.
    std::optional<Stage> nextStage_;
    DiscFate nextFate_ = DiscFate::unchanged;
    bool isClosing_ = false;
    std::condition_variable_any answered_;
    int holds_ = 0;
    /// Since it was cancelled, or has let go of its unit after that.
    std::optional<Clock::time_point> endingSince_;
    std::stop_source stop_;
};

}  // namespace tovan::recorder
