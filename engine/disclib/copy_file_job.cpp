#include "engine/disclib/copy_file_job.h"

#include "engine/disclib/log.h"
#include "platform/base/format.h"
#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/system/folders.h"
#include "platform/system/volumes.h"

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

}  // namespace

CopyFileJob::CopyFileJob(std::vector<CopyPlace> files, bool keepsUnchanged, Questions questions)
    : files_(std::move(files)),
      unchanged_(keepsUnchanged ? Unchanged::kept : Unchanged::asked),
      questions_(std::make_shared<const Questions>(std::move(questions))) {}

HRESULT CopyFileJob::Start(Operation) {
    if (files_.empty()) return task_error::nothingToWrite;
    if (work_ && work_->running()) return task_error::busy;
    started_ = GetTickCount();
    gaveUp_ = false;
    work_.emplace([this](Owner& owner) { result_ = run(owner); },
                  [this](const BackgroundWork::Outcome& outcome) {
                      const HRESULT thrown = resultOf([&] { outcome.completed(); });
                      error_.result = FAILED(thrown) ? thrown : result_;
                      status_ = now_;
                  });
    return S_OK;
}

void CopyFileJob::Cancel() {
    if (work_) work_->cancel();
}

HRESULT CopyFileJob::Poll() {
    status_.duration = static_cast<int>((GetTickCount() - started_) / 1000);
    if (status_.current > 0) {
        const std::uint64_t left = status_.total - status_.current;
        status_.timeLeft = static_cast<int>(left * status_.duration / status_.current);
    }
    return work_ && work_->running() ? kJobRunning : error_.result;
}

HRESULT CopyFileJob::run(Owner& owner) {
    const auto [files, bytes, room] = planCopy(files_, unchanged_);
    if (!hasRoom(owner, room)) return kJobCancelled;
    now_.total = static_cast<std::uint32_t>((bytes + kDataBlock - 1) / kDataBlock);
    now_.items = files;
    bool isKept = true;
    copyTo(files_,
           {.existing = [&](const std::u16string& path) { return replace(owner, path); },
            .failed = [&](const std::u16string& path,
                          DWORD error) { return fail(owner, path, static_cast<LONG>(error)); },
            .progress = [&](const std::u16string& path,
                            std::uint64_t copied) { return advance(owner, path, copied); },
            .notKept =
                [&](const std::u16string& folder, DWORD error) {
                    isKept = false;
                    fail(owner, folder, static_cast<LONG>(error));
                }});
    if (!isKept) return task_error::writeFailed;
    return gaveUp_ || owner.cancelled() ? kJobCancelled : kJobDone;
}

bool CopyFileJob::hasRoom(Owner& owner, std::uint64_t bytes) {
    const std::u16string root = files_.front().target;
    while (!gaveUp_ && !owner.cancelled()) {
        const auto space = GetDiskFreeSpaceEx(parentFolder(root));
        if (!space || space->available >= bytes) return true;
        // Leaving this out means to copy what there is room for.
        if (fail(owner, root, task_error::diskFull) == Failure::skip) {
            skipped_.clear();
            return true;
        }
    }
    return false;
}

CopyDecisions::Existing CopyFileJob::replace(Owner& owner, const std::u16string& target) {
    const bool readOnly = GetFileAttributes(target).value_or(0) & FILE_ATTRIBUTE_READONLY;
    bool& all = readOnly ? replacesReadOnly_ : replacesAll_;
    if (all) return Existing::replace;
    const auto answer =
        owner.ask([=, questions = questions_] { return questions->replace(target); });
    all = answer == RRT_YesToAll;
    if (all || answer == RRT_Yes) return Existing::replace;
    if (answer == RRT_No) return Existing::skip;
    gaveUp_ = true;
    return Existing::cancel;
}

CopyDecisions::Failure CopyFileJob::fail(Owner& owner, const std::u16string& path, LONG error) {
    writeLog(format(u"Not copied: %s: %s (%X)", path,
                    trim(systemMessage(static_cast<DWORD>(error))), error));
    if (const auto reason = refusalOf(error)) {
        skipped_.push_back({path, *reason});
        return Failure::skip;
    }
    if (error == ERROR_DISK_FULL) error = task_error::doesNotFit;
    const auto answer =
        owner.ask([=, questions = questions_] { return questions->failed(error, path); });
    if (answer == Failure::skip) skipped_.push_back({path});
    if (answer == Failure::skip || answer == Failure::retry) return *answer;
    gaveUp_ = true;
    return Failure::cancel;
}

bool CopyFileJob::advance(Owner& owner, const std::u16string& path, std::uint64_t copied) {
    if (now_.path != path) {
        before_ += ofThisFile_;
        now_.path = path;
        ++now_.item;
    }
    ofThisFile_ = copied;
    now_.current =
        std::min(static_cast<std::uint32_t>((before_ + copied) / kDataBlock), now_.total);
    now_.percent = now_.percentDone();
    owner.progress([this, now = now_] { status_ = now; });
    return !gaveUp_ && !owner.cancelled();
}

}  // namespace tovan::engine
