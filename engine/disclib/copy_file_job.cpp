/*
 * Copies files into one folder on a working thread while the client polls the job on its own.
 * Start() hands a shared Copy to the worker, whose run() plans the copy, asks whether to begin,
 * checks for room and then lets copyTo() call back into replace(), fail() and advance(). Questions
 * travel to the other thread through askUser(); a cancelling answer, or none, ends the copy.
 * Progress reaches the job as snapshots of now_, and the result and the skipped files are taken
 * over once the worker has completed. Start() has to come before Poll(), which reads the clock
 * created there.
 */
#include "engine/disclib/copy_file_job.h"

#include "engine/disclib/log.h"
#include "engine/disclib/vanished_folders.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/shell/earlier_copies.h"
#include "platform/system/disk_look.h"
#include "platform/system/folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/unfinished_copies.h"

namespace tovan::engine {

using recorder::kDataBlock;

namespace {

/// Why the destination can never hold a file. No answer would change that, so nobody is asked
/// about each of perhaps thousands; they are told in the end.
std::optional<FileErrorType> refusalOf(LONG error) {
    switch (error) {
        case ERROR_NOT_SUPPORTED:
            return FET_BusyFile;
        case ERROR_INVALID_NAME:
            return FET_InvalidFileName;
        default:
            return {};
    }
}

// Unlike refusalOf(), this has a reason for any error. ERROR_ACCESS_DENIED, for example, matches
// no case here or there and becomes FET_BusyFile.
FileErrorType reasonFor(LONG error) {
    switch (error) {
        case ERROR_FILE_NOT_FOUND:
        case ERROR_PATH_NOT_FOUND:
            return FET_MissingFile;
        case ERROR_SHARING_VIOLATION:
            return FET_ChangedFile;
        default:
            return refusalOf(error).value_or(FET_BusyFile);
    }
}

void logFailure(const std::u16string& path, LONG error) {
    writeLog(format(u"Not copied: %s: %s (%X)", path,
                    trim(systemMessage(static_cast<DWORD>(error))), error));
}

}  // namespace

/// Counts milliseconds, but for those in which somebody thinks about an answer: they tell nothing
/// of how long the rest will take. Only for the user-interface thread.
class CopyFileJob::WorkClock {
  public:
    DWORD passed() const { return (pausedAt_ ? *pausedAt_ : GetTickCount()) - started_; }

    class Pause {
      public:
        // Pauses must not nest: the inner one would clear pausedAt_, which the outer one still
        // reads.
        explicit Pause(WorkClock& clock) : clock_(clock) { clock_.pausedAt_ = GetTickCount(); }
        Pause(const Pause&) = delete;
        // Moves the start forward by the length of the pause. Started at 1000 and paused from 5000
        // to 9000, the clock then counts from 5000, so at 10000 it has passed 5000 ms: 4000 before
        // the question and 1000 after it.
        ~Pause() {
            clock_.started_ += GetTickCount() - *clock_.pausedAt_;
            clock_.pausedAt_.reset();
        }

      private:
        WorkClock& clock_;
    };

  private:
    DWORD started_ = GetTickCount();
    std::optional<DWORD> pausedAt_;
};

/// What goes on on the working thread. It uses nothing of the job.
class CopyFileJob::Copy {
  public:
    using Owner = BackgroundWork::Owner;

    Copy(std::u16string folder, std::vector<CopyPlace> files, bool isSync, Questions questions,
         MovedFolder source)
        : folder_(std::move(folder)),
          files_(std::move(files)),
          isSync_(isSync),
          questions_(std::move(questions)),
          source_(std::move(source)) {}

    bool isEmpty() const { return files_.empty(); }
    void run(Owner& owner, const std::function<void(const JobStatus&)>& show);

    // Once it has returned
    HRESULT result() const { return result_; }
    const JobStatus& status() const { return now_; }
    const std::vector<Skipped>& skipped() const { return skipped_; }

    const DiskLooks& looks() const { return looks_; }

    void startClock() { clock_ = std::make_shared<WorkClock>(); }
    DWORD worked() const { return clock_->passed(); }

  private:
    using Existing = CopyDecisions::Existing;
    using Failure = CopyDecisions::Failure;

    bool begin(Owner& owner, const CopyPlan& plan);
    bool hasRoom(Owner& owner, std::uint64_t bytes);
    Existing replace(Owner& owner, const std::u16string& target);
    Failure fail(Owner& owner, std::u16string path, LONG error);
    Failure ask(Owner& owner, const std::u16string& path, LONG error);
    Failure heed(std::optional<Failure> answer);
    // The pause begins inside the lambda, so on the thread that the clock belongs to, and covers
    // the thinking but not the wait until the question is put. An empty result means that no
    // answer came; callers take it as a no or a cancel.
    template <class Question>
    auto askUser(Owner& owner, Question question) const {
        const DiskLook user(DiskLook::kNoDisk);
        return owner.ask([clock = clock_, question] {
            const WorkClock::Pause thinking(*clock);
            return question();
        });
    }
    bool advance(const std::u16string& path, std::uint64_t copied);

    const std::u16string folder_;
    std::vector<CopyPlace> files_;
    const bool isSync_;
    const Questions questions_;
    const MovedFolder source_;
    const DiskLooks looks_;
    std::shared_ptr<WorkClock> clock_;

    std::optional<VanishedFolders> folders_;
    std::vector<Skipped> skipped_;
    bool replacesAll_ = false;
    bool replacesReadOnly_ = false;
    bool gaveUp_ = false;
    std::uint64_t before_ = 0;
    std::uint64_t ofThisFile_ = 0;
    JobStatus now_;
    HRESULT result_ = S_OK;
};

void CopyFileJob::Copy::run(Owner& owner, const std::function<void(const JobStatus&)>& show) {
    // All but the reading of the source, which copyTo() tells apart.
    const DiskLook destination(looks_, toHostPath(folder_));
    // Stands for any early return, so that a copy which stops halfway does not count as done.
    result_ = kJobCancelled;
    folders_.emplace(folder_, files_);
    std::optional<EarlierCopies> earlier;
    if (isSync_) earlier.emplace(findHostPath(folder_), EarlierCopies::Use::copying, source_);
    const CopyPlan plan = planCopy(files_, earlier ? &*earlier : nullptr);
    if (!begin(owner, plan) || !hasRoom(owner, plan.room)) return;
    // Rounded up: one byte more than ten blocks makes eleven.
    now_.total = static_cast<std::uint32_t>((plan.bytes + kDataBlock - 1) / kDataBlock);
    now_.items = plan.files;
    bool isKept = true;
    copyTo(files_,
           {.existing = [&](const std::u16string& path) { return replace(owner, path); },
            .failed = [&](const std::u16string& path,
                          DWORD error) { return fail(owner, path, static_cast<LONG>(error)); },
            .progress =
                [&](const std::u16string& path, std::uint64_t copied) {
                    const bool goesOn = advance(path, copied) && !owner.cancelled();
                    // A copy of now_ goes along, as this thread may change it again before the
                    // other one shows it.
                    owner.progress([show, now = now_] { show(now); });
                    return goesOn;
                },
            .notKept =
                [&](const std::u16string& folder, DWORD error) {
                    isKept = false;
                    fail(owner, folder, static_cast<LONG>(error));
                }},
           earlier ? &*earlier : nullptr);
    // A disk that was unplugged may have left a folder behind that takes files as well.
    if (!gaveUp_ && !owner.cancelled() && folders_->isTargetGone()) fail(owner, folder_, S_OK);
    // Tested before cancelling, so that a write error is reported even when the user gave up as
    // well.
    if (!isKept)
        result_ = task_error::writeFailed;
    else if (!gaveUp_ && !owner.cancelled())
        result_ = kJobDone;
}

// Asks even when nothing is unreadable. What is listed here does not get into skipped_, as the
// user has agreed to begin without it.
bool CopyFileJob::Copy::begin(Owner& owner, const CopyPlan& plan) {
    std::vector<Skipped> unreadable;
    for (const auto& [source, error] : plan.unreadable) {
        logFailure(source, static_cast<LONG>(error));
        unreadable.push_back({source, reasonFor(static_cast<LONG>(error))});
    }
    return askUser(owner, [=, begin = questions_.begin] { return begin(unreadable); })
        .value_or(false);
}

// A retry measures afresh. With 700 bytes to copy and 500 available it asks about 200; once those
// are freed, a retry returns true. A cancel sets gaveUp_ in heed(), which ends the loop with
// false.
bool CopyFileJob::Copy::hasRoom(Owner& owner, std::uint64_t bytes) {
    while (!gaveUp_ && !owner.cancelled()) {
        const auto space = spaceForNewFiles(folder_ + u'\\', bytes);
        // Where the space cannot be told, the copy goes ahead. Past this line less is available
        // than needed, so the difference below cannot wrap.
        if (!space || space->available >= bytes) return true;
        // Leaving this out means to copy what there is room for.
        const std::uint64_t missing = bytes - space->available;
        const auto answer =
            askUser(owner, [=, lacksRoom = questions_.lacksRoom] { return lacksRoom(missing); });
        if (heed(answer) == Failure::skip) return true;
    }
    return false;
}

CopyDecisions::Existing CopyFileJob::Copy::replace(Owner& owner, const std::u16string& target) {
    const bool readOnly = GetFileAttributes(target).value_or(0) & FILE_ATTRIBUTE_READONLY;
    // Picks the consent that is tested here and set below: a yes to all for ordinary files does
    // not cover read-only ones, nor the other way round.
    bool& all = readOnly ? replacesReadOnly_ : replacesAll_;
    if (all) return Existing::replace;
    const auto answer =
        askUser(owner, [target, replace = questions_.replace] { return replace(target); });
    all = answer == RRT_YesToAll;
    if (all || answer == RRT_Yes) return Existing::replace;
    if (answer == RRT_No) return Existing::skip;
    gaveUp_ = true;
    return Existing::cancel;
}

// Traces the failure of a file to what lies behind it: the destination, a source folder that is
// gone, or the file itself. Files below a folder already told of are skipped without a question or
// an entry in skipped_.
CopyDecisions::Failure CopyFileJob::Copy::fail(Owner& owner, std::u16string path, LONG error) {
    if (folders_->isBelowKnown(path)) return Failure::skip;
    std::optional<std::u16string> gone;
    // The target comes first and leaves gone empty; that is how a lost destination is told from a
    // lost source folder below.
    const auto isFolderGone = [&] {
        return folders_->isTargetGone() || (gone = folders_->find(path)).has_value();
    };
    // A disk that is being pulled out may report this error shortly before it disappears, so the
    // folder is given time to vanish.
    const bool isOfFolder =
        error == ERROR_IO_DEVICE ? awaitUnplugging(isFolderGone) : isFolderGone();
    if (isOfFolder && !gone) {
        // The answer is ignored: even a skip or a retry ends the copy here.
        ask(owner, folder_, ERROR_NOT_READY);
        gaveUp_ = true;
        return Failure::cancel;
    }
    if (gone) {
        path = *gone;
        error = ERROR_PATH_NOT_FOUND;
    }
    logFailure(path, error);
    const Failure answer = refusalOf(error) ? Failure::skip : ask(owner, path, error);
    // A retry leaves no entry, so a file that succeeds the second time is not listed.
    if (answer == Failure::skip) skipped_.push_back({path, reasonFor(error)});
    return answer;
}

CopyDecisions::Failure CopyFileJob::Copy::ask(Owner& owner, const std::u16string& path,
                                              LONG error) {
    // Just the question gets the finer error; fail() logs and records the original one.
    if (error == ERROR_DISK_FULL) {
        const auto space = GetDiskFreeSpaceEx(folder_ + u'\\');
        error =
            space && !space->takesFiles ? task_error::targetTakesNoFiles : task_error::doesNotFit;
    }
    return heed(askUser(owner, [=, failed = questions_.failed] { return failed(error, path); }));
}

CopyDecisions::Failure CopyFileJob::Copy::heed(std::optional<Failure> answer) {
    gaveUp_ |= !answer || answer == Failure::cancel;
    return answer.value_or(Failure::cancel);
}

// copied counts from the start of the current file. After a first file of three blocks, one block
// of the second gives before_ = 3 blocks and current = 4. A retry under the same path replaces
// ofThisFile_ instead of adding to it.
bool CopyFileJob::Copy::advance(const std::u16string& path, std::uint64_t copied) {
    if (now_.path != path) {
        before_ += ofThisFile_;
        now_.path = path;
        ++now_.item;
    }
    ofThisFile_ = copied;
    now_.current =
        std::min(static_cast<std::uint32_t>((before_ + copied) / kDataBlock), now_.total);
    now_.percent = now_.percentDone();
    return !gaveUp_;
}

CopyFileJob::CopyFileJob(std::u16string folder, std::vector<CopyPlace> files, bool isSync,
                         Questions questions, MovedFolder source)
    : copy_(std::make_shared<Copy>(std::move(folder), std::move(files), isSync,
                                   std::move(questions), std::move(source))) {}

HRESULT CopyFileJob::Start(Operation) {
    if (copy_->isEmpty()) return task_error::nothingToWrite;
    // work_ is not reset after a run, so a second call is refused even then.
    if (work_) return task_error::busy;
    copy_->startClock();
    error_.result = kJobCancelled;
    // The worker holds its own share of the Copy, which thus outlives a job destroyed while a disk
    // still blocks the thread.
    work_.emplace(
        [this, copy = copy_](BackgroundWork::Owner& owner) {
            copy->run(owner, [this](const JobStatus& now) { status_ = now; });
        },
        [this](const BackgroundWork::Outcome& outcome) {
            const HRESULT thrown = resultOf([&] {
                // Else its disk may still have it.
                if (!outcome.completed()) return;
                error_.result = copy_->result();
                status_ = copy_->status();
                skipped_ = copy_->skipped();
            });
            if (FAILED(thrown)) error_.result = thrown;
        });
    return S_OK;
}

void CopyFileJob::Cancel() {
    if (work_) work_->cancel();
}

// The snapshots from the worker overwrite the whole of status_, so the times and the awaited disk
// are filled in again on each call.
HRESULT CopyFileJob::Poll() {
    status_.duration = static_cast<int>(copy_->worked() / 1000);
    pace_.update(Done{status_.current, status_.total}, status_.duration);
    status_.timeLeft = pace_.secondsLeft();
    status_.awaited = copy_->looks().slowest();
    return work_ && work_->running() ? kJobRunning : error_.result;
}

}  // namespace tovan::engine
