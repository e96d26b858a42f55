#include "engine/disclib/copy_file_job.h"

#include "platform/base/last_error.h"
#include "platform/base/time.h"
#include "platform/system/folders.h"
#include "platform/system/volumes.h"

namespace tovan::engine {
namespace {

constexpr std::uint64_t kBlock = 2048;

std::optional<FileEntry> entryOf(const std::u16string& path) {
    const std::vector<FileEntry> found = FindFiles(path);
    return found.empty() ? std::nullopt : std::optional(found.front());
}

/// Some file systems keep times to two seconds.
bool isSame(const FileEntry& one, const FileEntry& other) {
    constexpr FILETIME kTwoSeconds = 20'000'000;
    const FILETIME between =
        std::max(one.lastWrite, other.lastWrite) - std::min(one.lastWrite, other.lastWrite);
    return one.size == other.size && between <= kTwoSeconds;
}

}  // namespace

CopyFileJob::CopyFileJob(std::vector<CopyPlace> files, bool keepsUnchanged, MessageWindow& window,
                         Questions questions)
    : files_(std::move(files)),
      keepsUnchanged_(keepsUnchanged),
      window_(window),
      questions_(std::make_shared<const Questions>(std::move(questions))) {}

CopyFileJob::~CopyFileJob() {
    cancel();
}

HRESULT CopyFileJob::start(Operation) {
    if (files_.empty()) return task_error::nothingToWrite;
    if (work_.valid()) return task_error::busy;
    cancelled_ = std::make_shared<std::atomic<bool>>(false);
    started_ = GetTickCount();
    work_ = std::async(std::launch::async, [this] { return resultOf([this] { return run(); }); });
    return S_OK;
}

HRESULT CopyFileJob::poll() {
    const std::scoped_lock lock(changing_);
    status_ = now_;
    status_.duration = static_cast<int>((GetTickCount() - started_) / 1000);
    if (status_.current > 0) {
        const std::uint64_t left = status_.total - status_.current;
        status_.timeLeft = static_cast<int>(left * status_.duration / status_.current);
    }
    if (work_.valid() && work_.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        error_.result = work_.get();
    }
    return work_.valid() ? kJobRunning : error_.result;
}

HRESULT CopyFileJob::run() {
    const std::uint64_t bytes = bytesToCopy();
    if (!hasRoom(bytes)) return kJobCancelled;
    {
        const std::scoped_lock lock(changing_);
        now_.total = static_cast<std::uint32_t>((bytes + kBlock - 1) / kBlock);
        now_.items = static_cast<std::uint32_t>(files_.size());
    }
    copyTo(files_, {.existing = [this](const std::u16string& path) { return replace(path); },
                    .failed = [this](const std::u16string& path,
                                     DWORD error) { return fail(path, static_cast<LONG>(error)); },
                    .progress = [this](const std::u16string& path,
                                       std::uint64_t copied) { return advance(path, copied); }});
    return *cancelled_ ? kJobCancelled : kJobDone;
}

/// Also strikes those files off that need not be copied.
std::uint64_t CopyFileJob::bytesToCopy() {
    std::uint64_t bytes = 0;
    std::erase_if(files_, [&](const CopyPlace& place) {
        const auto source = place.source.empty() ? std::nullopt : entryOf(place.source);
        if (!source || source->isFolder()) return false;
        const auto target = keepsUnchanged_ ? entryOf(place.target) : std::nullopt;
        if (target && isSame(*source, *target)) return true;
        bytes += source->size;
        return false;
    });
    return bytes;
}

bool CopyFileJob::hasRoom(std::uint64_t bytes) {
    if (files_.empty()) return true;
    const std::u16string root = files_.front().target;
    while (!*cancelled_) {
        const auto space = GetDiskFreeSpaceEx(root.substr(0, root.rfind(u'\\')));
        if (!space || space->available >= bytes) return true;
        // Leaving this out means to copy what there is room for.
        if (fail(root, task_error::diskFull) == Failure::skip) {
            skipped_.clear();
            return true;
        }
    }
    return false;
}

CopyDecisions::Existing CopyFileJob::replace(const std::u16string& target) {
    const bool readOnly = GetFileAttributes(target).value_or(0) & FILE_ATTRIBUTE_READONLY;
    bool& all = readOnly ? replacesReadOnly_ : replacesAll_;
    if (all) return Existing::replace;
    const auto answer =
        ask<ReplaceResultType>([=, questions = questions_] { return questions->replace(target); });
    all = answer == RRT_YesToAll;
    if (all || answer == RRT_Yes) return Existing::replace;
    if (answer == RRT_No) return Existing::skip;
    cancel();
    return Existing::cancel;
}

CopyDecisions::Failure CopyFileJob::fail(const std::u16string& path, LONG error) {
    if (error == ERROR_DISK_FULL) error = task_error::doesNotFit;
    const auto answer =
        ask<Failure>([=, questions = questions_] { return questions->failed(error, path); });
    if (answer == Failure::skip) skipped_.push_back(path);
    if (answer == Failure::skip || answer == Failure::retry) return *answer;
    cancel();
    return Failure::cancel;
}

bool CopyFileJob::advance(const std::u16string& path, std::uint64_t copied) {
    const std::scoped_lock lock(changing_);
    if (now_.path != path) {
        before_ += ofThisFile_;
        now_.path = path;
        ++now_.item;
    }
    ofThisFile_ = copied;
    now_.current = std::min(static_cast<std::uint32_t>((before_ + copied) / kBlock), now_.total);
    if (now_.total) now_.percent = static_cast<int>(std::uint64_t{now_.current} * 100 / now_.total);
    return !*cancelled_;
}

template <class Answer>
std::optional<Answer> CopyFileJob::ask(std::function<Answer()> question) {
    constexpr std::chrono::milliseconds kBetweenLooks(50);
    const auto task = std::make_shared<std::packaged_task<Answer()>>(std::move(question));
    std::future<Answer> answer = task->get_future();
    window_.post([task, cancelled = cancelled_] {
        if (!*cancelled) (*task)();
    });
    while (answer.wait_for(kBetweenLooks) != std::future_status::ready) {
        if (*cancelled_) return std::nullopt;
    }
    return answer.get();
}

}  // namespace tovan::engine
