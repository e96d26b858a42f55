#include "engine/disclib/file_check_job.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <future>

#include "outside/recorder/qv_library.h"
#include "platform/base/path_text.h"
#include "platform/base/time.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

std::optional<FileErrorType> problemOfLink(const std::string& path) {
    // What the ISO library takes for a Rock Ridge link.
    constexpr std::size_t kLongestText = 1023;
    constexpr std::size_t kLongestName = 255;
    std::error_code failed;
    const std::filesystem::path text = std::filesystem::read_symlink(path, failed);
    if (failed) return FET_MissingFile;
    const bool fits = text.native().size() <= kLongestText &&
                      std::all_of(text.begin(), text.end(), [](const std::filesystem::path& name) {
                          return name.native().size() <= kLongestName;
                      });
    return fits ? std::nullopt : std::optional(FET_FileNameTooLong);
}

/// Only asks the host: opening each of many files would take longer than recording them.
std::optional<FileErrorType> problemOf(const recorder::CatalogEntry& entry) {
    const std::string path =
        findHostPath(parentFolder(entry.source)) + '/' + toHostName(fileName(entry.source));
    if (isLink(entry)) return problemOfLink(path);
    struct stat status {};
    if (stat(path.c_str(), &status) != 0) return errno == ENOENT ? FET_MissingFile : FET_BusyFile;
    if (S_ISREG(status.st_mode) && access(path.c_str(), R_OK) == 0) return {};
    return FET_BusyFile;
}

}  // namespace

FileCheckJob::FileCheckJob(std::shared_ptr<FileList> files,
                           std::optional<std::uint32_t> blocksOfDisc, Client client,
                           Listing listing, bool checkedBefore)
    : files_(std::move(files)),
      blocksOfDisc_(blocksOfDisc),
      client_(std::move(client)),
      listing_(std::move(listing)),
      checkedBefore_(checkedBefore) {}

HRESULT FileCheckJob::Start(Operation) {
    toldAt_ = GetTickCount();
    work_.emplace([this](Owner& owner) { run(owner); },
                  [this](const BackgroundWork::Outcome& outcome) {
                      error_.result = resultOf([&] { outcome.completed(); });
                  });
    return S_OK;
}

void FileCheckJob::Cancel() {
    cancelled_ = true;
    if (work_) work_->cancel();
}

void FileCheckJob::run(Owner& owner) {
    // Made here, before two threads could do so.
    files_->catalog();
    std::future<std::string> text;
    text_ = std::move(listing_.known);
    if (listing_.make && text_.empty()) {
        text = std::async(std::launch::async, listing_.make, std::cref(*files_), owner.stopToken());
    }
    for (Problem& problem : files_->leftOut()) report(owner, std::move(problem));
    check(owner);
    if (text.valid()) text_ = text.get();
    if (owner.cancelled()) return;

    // No disc gets a longer text than one about everything.
    const std::uint64_t kept = (text_.size() + recorder::kDataBlock - 1) / recorder::kDataBlock;
    std::uint32_t room = blocksOfDisc_.value_or(UINT32_MAX);
    room -= static_cast<std::uint32_t>(std::min<std::uint64_t>(kept, room));
    // A list that continues a disc belongs to it and cannot be copied.
    const bool staysWhole = files_->isLoaded() || (!blocksOfDisc_ && unreadable_.empty());
    std::vector<std::u16string> tooLarge;
    discs_ = staysWhole ? Lists{files_} : files_->spread(room, tooLarge);
    // The client's own list loses nothing before that has been agreed to.
    if (!files_->isLoaded()) removeUnreadable(discs_);
    reportTooLarge(owner, tooLarge);

    const bool firstHasAll = discs_.size() <= 1 && unreadable_.empty() && tooLarge.empty();
    if (listing_.make && !firstHasAll && !discs_.empty()) {
        text_ = listing_.make(*discs_.front(), owner.stopToken());
    }
}

void FileCheckJob::check(Owner& owner) {
    const std::uint32_t total = std::max(files_->GetCatalogCounts().files, 1u);
    const std::function goesOn = [&](std::uint32_t done) {
        const auto percent = static_cast<int>(std::uint64_t{done} * 100 / total);
        owner.progress([this, percent] { percent_ = percent; });
        return !owner.cancelled();
    };
    std::vector<std::u16string> doubtful;
    recorder::Result result = recorder::Result::done;
    if (!checkedBefore_) result = qv(library::checkFiles, files_->catalog(), goesOn, doubtful);
    if (!goesOn(total)) return;
    if (result != recorder::Result::done) throw QvResultToHResult(result);
    for (const std::u16string& path : doubtful) {
        if (owner.cancelled()) return;
        const auto entry = files_->find(path);
        if (const auto reason = entry ? problemOf(*entry) : std::nullopt) {
            unreadable_.push_back(path);
            report(owner, {*reason, path, *entry});
        }
    }
}

void FileCheckJob::removeUnreadable(const Lists& discs) const {
    for (const std::u16string& path : unreadable_) {
        std::ranges::any_of(
            discs, [&](const auto& disc) { return disc->remove(path) == recorder::Result::done; });
    }
}

void FileCheckJob::reportTooLarge(Owner& owner, const std::vector<std::u16string>& tooLarge) {
    for (const std::u16string& path : tooLarge) {
        const bool isKnown = std::ranges::find(unreadable_, path) != unreadable_.end();
        const auto file = files_->find(path);
        if (!isKnown && file) report(owner, {FET_FileTooLargeForDisc, path, *file});
    }
}

void FileCheckJob::report(Owner& owner, Problem problem) {
    owner.tell([this, problem = std::move(problem)] { news_.push_back(problem); });
}

HRESULT FileCheckJob::Poll() {
    if (!work_) return error_.result;
    if (!std::exchange(begun_, true)) client_.begun();
    const bool isDone = !work_->running();
    if (!tellNews()) Cancel();
    if (!isDone) return kJobRunning;
    work_.reset();
    if (SUCCEEDED(error_.result)) {
        if (listing_.take && !cancelled_) listing_.take(std::move(text_));
        const bool isCancelled = cancelled_ || client_.ended(std::move(discs_)) || cancelled_;
        if (!isCancelled && files_->isLoaded()) removeUnreadable({files_});
        error_.result = isCancelled ? kJobCancelled : kJobDone;
    }
    return error_.result;
}

/// False to cancel.
bool FileCheckJob::tellNews() {
    for (const Problem& problem : std::exchange(news_, {})) {
        if (cancelled_ || client_.problem(problem)) return false;
    }
    // Also while nothing moves: the answer is how a client cancels.
    constexpr DWORD kLongestSilence = 100;
    if (percent_ == toldPercent_ && GetTickCount() - toldAt_ < kLongestSilence) return true;
    toldAt_ = GetTickCount();
    toldPercent_ = percent_;
    return !client_.progress(toldPercent_);
}

}  // namespace tovan::engine
