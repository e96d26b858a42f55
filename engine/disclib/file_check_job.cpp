#include "engine/disclib/file_check_job.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>

#include "platform/base/path_text.h"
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

}  // namespace

FileCheckJob::FileCheckJob(std::shared_ptr<FileList> files,
                           std::optional<std::uint32_t> blocksOfDisc, Client client)
    : files_(std::move(files)), blocksOfDisc_(blocksOfDisc), client_(std::move(client)) {}

HRESULT FileCheckJob::Start(Operation) {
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
    for (Problem& problem : files_->leftOut()) report(owner, std::move(problem));
    scan(owner, u"\\", std::max(files_->GetCatalogCounts().files, 1u));
    if (owner.cancelled()) return;

    // A list that continues a disc belongs to it and cannot be copied.
    const bool staysWhole = files_->isLoaded() || (!blocksOfDisc_ && unreadable_.empty());
    std::vector<std::u16string> tooLarge;
    discs_ =
        staysWhole ? Lists{files_} : files_->spread(blocksOfDisc_.value_or(UINT32_MAX), tooLarge);
    for (const std::u16string& path : unreadable_) {
        std::ranges::any_of(
            discs_, [&](const auto& disc) { return disc->remove(path) == recorder::Result::done; });
    }
    for (const std::u16string& path : tooLarge) {
        const bool isKnown = std::ranges::find(unreadable_, path) != unreadable_.end();
        const auto file = files_->find(path);
        if (!isKnown && file) report(owner, {FET_FileTooLargeForDisc, path, *file});
    }
}

void FileCheckJob::scan(Owner& owner, const std::u16string& folder, std::uint32_t total) {
    for (recorder::CatalogEntry& entry : files_->entries(folder)) {
        if (owner.cancelled()) return;
        const std::u16string path = folder + entry.name;
        if (entry.folder) {
            scan(owner, path + u'\\', total);
            continue;
        }
        const auto percent = static_cast<int>(std::uint64_t{++scanned_} * 100 / total);
        owner.progress([this, percent] { percent_ = percent; });
        if (entry.onDisc) continue;
        if (const auto reason = problemOf(entry)) {
            unreadable_.push_back(path);
            report(owner, {*reason, path, std::move(entry)});
        }
    }
}

/// Only asks the host: opening each of many files would take longer than recording them.
std::optional<FileErrorType> FileCheckJob::problemOf(const recorder::CatalogEntry& entry) {
    const std::u16string& source = entry.source;
    const std::u16string parent = parentFolder(source);
    std::string& folder = hostFolders_[parent];
    if (folder.empty()) folder = toHostPath(parent) + '/';
    const std::string path = folder + toHostName(fileName(source));
    if (isLink(entry)) return problemOfLink(path);
    struct stat status {};
    if (stat(path.c_str(), &status) != 0) return errno == ENOENT ? FET_MissingFile : FET_BusyFile;
    if (S_ISREG(status.st_mode) && access(path.c_str(), R_OK) == 0) return {};
    return FET_BusyFile;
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
        const bool isCancelled = cancelled_ || client_.ended(std::move(discs_)) || cancelled_;
        error_.result = isCancelled ? kJobCancelled : kJobDone;
    }
    return error_.result;
}

/// False to cancel.
bool FileCheckJob::tellNews() {
    for (const Problem& problem : std::exchange(news_, {})) {
        if (cancelled_ || client_.problem(problem)) return false;
    }
    const int percent = percent_;
    return percent == std::exchange(toldPercent_, percent) || !client_.progress(percent);
}

}  // namespace tovan::engine
