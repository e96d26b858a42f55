#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "engine/disclib/drive.h"
#include "engine/disclib/results.h"
#include "engine/interfaces/engine_types.h"
#include "engine/interfaces/failure_report.h"

namespace tovan::engine {

enum class Operation { test = 2, write = 6, verify = 8, read = 13 };

/// How far a job is.
struct JobStatus {
    // In blocks; of an erase in thousandths.
    std::uint32_t total = 0;
    std::uint32_t current = 0;
    /// On the average, for a disc may hold data and sound.
    std::uint32_t bytesPerBlock = recorder::kDataBlock;
    int percent = 0;
    // In seconds.
    int duration = 0;
    /// 0 while nobody knows.
    int timeLeft = 0;
    /// Nothing has been done for long, and no file is to blame for that.
    bool isStalled = false;
    JobPhase phase = JobPhase::none;
    /// Of the disc that the job is there to change.
    recorder::DiscFate fate = recorder::DiscFate::unchanged;
    int blocksPerSecond = 0;
    /// Blocks per second at single speed of this kind of disc; 0 when speed means nothing.
    int singleSpeed = 0;
    /// What the recording shall reach, in hundredths; 0 when nobody knows.
    int targetSpeed = 0;
    /// The file or track at work, from 1, of how many, and its path.
    std::uint32_t item = 0;
    std::uint32_t items = 0;
    std::u16string path;
    /// The file or folder whose disk does not answer; mostly empty.
    std::u16string awaited;

    /// By the blocks. Whole is only what has ended.
    int percentDone() const {
        constexpr std::uint64_t kMost = 99;
        return total ? static_cast<int>(std::min(std::uint64_t{current} * 100 / total, kMost)) : 0;
    }
};

/// What is known of a failure.
struct JobError {
    HRESULT result = S_OK;
    /// Zeros unless it was the drive that failed.
    recorder::Sense sense;
    /// Whether it was the source that could not be read.
    bool whileReading = false;
    /// The file of the computer that was at work; empty when there was none.
    std::u16string file;
    /// For people.
    FailureReport report{};
};

/// Something that takes its time: it works on its own while somebody asks now and then how far it
/// is. It can be started again once it has ended.
class Job {
  public:
    Job() = default;
    Job(const Job&) = delete;
    Job& operator=(const Job&) = delete;
    /// Cancels what is still going on and waits for its end.
    virtual ~Job() = default;

    /// Whether it is there to change a disc.
    virtual bool isForDisc() const { return false; }
    /// Has a recording erase its disc as the last step before its first block: the one of that
    /// reading, and no other.
    virtual void eraseFirst(std::uint64_t /*reading*/, bool /*quick*/) { throw E_NOTIMPL; }
    /// Asked right before the job changes a disc for the first time, and then until it agrees.
    void askFirst(std::function<bool()> mayChangeDisc) {
        mayChangeDisc_ = std::move(mayChangeDisc);
    }
    /// Returns at once; a failure when nothing was started.
    virtual HRESULT Start(Operation operation) = 0;
    /// kJobRunning, kJobDone or why it failed. Brings GetStatus() and GetErrorInfo() up to date.
    virtual HRESULT Poll() = 0;
    virtual void Cancel() = 0;

    const JobStatus& GetStatus() const { return status_; }
    const JobError& GetErrorInfo() const { return error_; }
    /// Of a recording that is done: the files that changed meanwhile, which its disc does not hold.
    const std::vector<std::u16string>& changedFiles() const { return changedFiles_; }

  protected:
    /// Without it, nobody has to be asked.
    std::function<bool()> mayChangeDisc_;
    JobStatus status_;
    JobError error_;
    std::vector<std::u16string> changedFiles_;
};

}  // namespace tovan::engine
