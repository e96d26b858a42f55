/*
 * Checks the files of a list before they are recorded and shares them out over discs. Start puts
 * the work on a background thread, which goes over folders, then files, then files on doubtful
 * disks, and gathers what to leave out in one set that the share-out depends on. Findings come
 * back through hooks into fields of the job, and Poll hands them to the client and takes its
 * answers. Poll has to be repeated while it returns kJobRunning, since its last call delivers the
 * text and the discs.
 */
#include "engine/disclib/file_check_job.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <future>

#include "engine/disclib/failed_files.h"
#include "engine/disclib/list_news.h"
#include "engine/disclib/path_notes.h"
#include "outside/recorder/qv_library.h"
#include "platform/base/path_text.h"
#include "platform/base/time.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

// The target itself is not looked up, so a link that leads nowhere passes if its text fits. A text
// of 1023 bytes with names of 255 is accepted; a single name of 256 gives FET_FileNameTooLong. A
// link that cannot be read counts as missing.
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
    // Only ENOENT proves that the file is gone, and reportMissing relies on that. Other failures,
    // such as a folder without permission, give FET_BusyFile, as does anything but a readable
    // regular file.
    if (stat(path.c_str(), &status) != 0) return errno == ENOENT ? FET_MissingFile : FET_BusyFile;
    if (S_ISREG(status.st_mode) && access(path.c_str(), R_OK) == 0) return {};
    return FET_BusyFile;
}

/// Whether it was chosen with its folder, from which files may go.
bool isFollowed(const FileList::KnownFile& file,
                const std::vector<FileList::FollowedFolder>& folders) {
    const std::u16string place = parentFolder(file.path);
    const std::string source = toHostPath(parentFolder(file.entry.source));
    return std::ranges::any_of(folders, [&](const FileList::FollowedFolder& folder) {
        return folder.path == place && folder.source == source;
    });
}

}  // namespace

/// What goes on on the working thread. It uses nothing of the job, and only reads the list.
class FileCheckJob::Check {
  public:
    using Owner = BackgroundWork::Owner;
    // Handed to the owner and not called directly by the check, since they write to fields of the
    // job that Poll reads without a lock.
    struct Hooks {
        std::function<void(int percent)> progress;
        std::function<void(const Problem& problem)> problem;
    };

    // Without `blocksOfDisc` room is unlimited. `checkedBefore` skips only the pass over the
    // catalog; folders and files on doubtful disks are still looked at.
    Check(std::shared_ptr<FileList> files, std::optional<std::uint32_t> blocksOfDisc,
          Listing::Make makeText, std::string knownText, bool checkedBefore)
        : files_(std::move(files)),
          blocksOfDisc_(blocksOfDisc),
          makeText_(std::move(makeText)),
          text_(std::move(knownText)),
          checkedBefore_(checkedBefore) {
        // Made here, before two threads could do so.
        files_->catalog();
    }

    void run(Owner& owner, const Hooks& hooks);

    // Once it has returned
    std::string takeText() { return std::move(text_); }
    Lists takeDiscs() { return std::move(discs_); }
    const std::set<std::u16string>& unreadable() const { return unreadable_; }

    const DiskLooks& looks() const { return looks_; }

  private:
    void change(Owner& owner, const std::function<void(FileList& files)>& how) const;
    void lookAtFolders(Owner& owner, const Hooks& hooks);
    /// By paths of the host. What is told stands for all that lay in it.
    using Told = std::set<std::string, std::less<>>;
    static void reportMissing(Owner& owner, const Hooks& hooks, const FileList::Originals& known,
                              const Told& told);
    Lists shareOut(std::uint32_t blocks, std::vector<std::u16string>& tooLarge) const;
    void lookAtFiles(Owner& owner, const Hooks& hooks);
    void readDoubtfulFiles(Owner& owner, const Hooks& hooks);
    std::vector<std::pair<std::u16string, recorder::CatalogEntry>> doubtfulFiles() const;
    void leaveOut(Owner& owner, const Hooks& hooks, Problem problem);
    void reportTooLarge(Owner& owner, const Hooks& hooks,
                        const std::vector<std::u16string>& tooLarge) const;
    static void report(Owner& owner, const Hooks& hooks, Problem problem) {
        owner.tell([tell = hooks.problem, problem = std::move(problem)] { tell(problem); });
    }

    const DiskLooks looks_;
    const std::shared_ptr<FileList> files_;
    const std::optional<std::uint32_t> blocksOfDisc_;
    const Listing::Make makeText_;
    std::string text_;
    const bool checkedBefore_;
    /// With the folders that hold nothing else.
    std::set<std::u16string> unreadable_;
    /// Some files have been written to since they were chosen.
    bool hasNewer_ = false;
    Lists discs_;
};

// Folders come first because their news may change the list that the text, the later passes and
// the discs are made from. A cancelled run returns before the share-out and leaves the discs
// empty.
void FileCheckJob::Check::run(Owner& owner, const Hooks& hooks) {
    lookAtFolders(owner, hooks);
    if (owner.cancelled()) return;
    std::future<std::string> text;
    if (makeText_ && text_.empty()) {
        text = std::async(std::launch::async, makeText_, std::cref(*files_), owner.stopToken());
    }
    lookAtFiles(owner, hooks);
    readDoubtfulFiles(owner, hooks);
    // Rethrows what making the text has thrown. Had a pass above thrown instead, the destructor of
    // this std::async future would wait for its thread, so that never outlives the run.
    if (text.valid()) text_ = text.get();
    if (makeText_ && hasNewer_) text_ = makeText_(*files_, owner.stopToken());
    if (owner.cancelled()) return;
    unreadable_ = files_->withEmptied(unreadable_);
    change(owner, [without = unreadable_](FileList& files) { files.doWithout(without); });

    // No disc gets a longer text than one about everything.
    const std::uint64_t kept = (text_.size() + recorder::kDataBlock - 1) / recorder::kDataBlock;
    std::uint32_t room = blocksOfDisc_.value_or(UINT32_MAX);
    // The text takes whole blocks: if a block is 2048 bytes, a text of 2049 keeps 2, and a disc of
    // 1000 has 998 left for files. The minimum stops the subtraction at 0 when the text is longer
    // than the disc, instead of wrapping around to a huge room.
    room -= static_cast<std::uint32_t>(std::min<std::uint64_t>(kept, room));
    std::vector<std::u16string> tooLarge;
    // A loaded disc without news has nothing to record, so the client gets no lists at all.
    const bool isRecorded = files_->isLoaded() && !files_->hasNews(unreadable_);
    if (!isRecorded) discs_ = shareOut(room, tooLarge);
    reportTooLarge(owner, hooks, tooLarge);

    // The text so far is about the whole list. Once files are left out or a second disc is needed,
    // it is made again from the first disc's list alone.
    const bool firstHasAll = discs_.size() <= 1 && unreadable_.empty() && tooLarge.empty();
    if (makeText_ && !firstHasAll && !discs_.empty()) {
        text_ = makeText_(*discs_.front(), owner.stopToken());
    }
}

/// The client's own list loses nothing before that has been agreed to, and what is left out takes
/// no room on any disc.
FileCheckJob::Lists FileCheckJob::Check::shareOut(std::uint32_t blocks,
                                                  std::vector<std::u16string>& tooLarge) const {
    // A list that continues a disc belongs to it and cannot be copied.
    if (files_->isLoaded() || (!blocksOfDisc_ && unreadable_.empty())) return {files_};
    if (unreadable_.empty()) return files_->spread(blocks, tooLarge);
    Lists discs;
    // The unlimited spread yields lists that can be changed without touching the client's own.
    // Only after the unreadable files are set aside is the rest spread by the real room, so they
    // cannot push other files to a further disc.
    for (const auto& all : files_->spread(UINT32_MAX, tooLarge)) {
        all->setAside(unreadable_);
        const bool isOneDisc = !blocksOfDisc_ || all->entries(u"\\").empty();
        std::ranges::move(isOneDisc ? Lists{all} : all->spread(blocks, tooLarge),
                          std::back_inserter(discs));
    }
    return discs;
}

/// Where the list is at home, and only as long as somebody wants this check: after a Cancel another
/// may be under way.
void FileCheckJob::Check::change(Owner& owner,
                                 const std::function<void(FileList& files)>& how) const {
    // Callers read the list, and what `how` has written, right after this returns, so `ask` must
    // have run it by then unless the check was cancelled.
    owner.ask([files = files_, how] { return how(*files), true; });
}

/// Also at what the loaded disc has already, of which a later version may have to be recorded.
void FileCheckJob::Check::lookAtFolders(Owner& owner, const Hooks& hooks) {
    const auto isStopped = [&] { return owner.cancelled(); };
    // What a scan has found follows nothing, and may be much.
    const bool mayHaveNews = files_->isLoaded() || files_->choices().mayHaveNews();
    const FileList::Originals known = mayHaveNews ? files_->originals() : FileList::Originals();
    const auto news = std::make_shared<ListNews>(known, isStopped);
    news->lookAt(known.onDiscToo, isStopped);
    // What stays here are the doubtful files with a problem. They are sorted out before the change
    // below, because problemOf asks the disk and would hold up the thread that makes the change.
    std::vector<std::u16string> unreadable = files_->doubtful();
    std::erase_if(unreadable, [&](const std::u16string& path) {
        const auto file = files_->find(path);
        return !file || !problemOf(*file);
    });
    const auto lost = std::make_shared<std::vector<Problem>>();
    change(owner, [news, lost, unreadable](FileList& files) {
        news->applyTo(files);
        // Who could tell was asked before, but not about what cannot replace anything.
        std::vector<std::u16string> doubtful = files.doubtful();
        std::erase_if(doubtful,
                      [&](const auto& path) { return std::ranges::count(unreadable, path) > 0; });
        files.keepBoth(doubtful);
        *lost = news->lost(files);
    });
    if (owner.cancelled()) return;
    // With the folder /a/b told, a file from /a/b/c counts as unreadable too, but gets no report
    // of its own from leftOut() or reportMissing.
    Told told;
    // The list may have other files from a folder that was taken out.
    for (const Problem& each : *lost)
        if (each.reason != FET_TakenOutHasNews) told.insert(toHostPath(each.file.source));
    // Some may be at other places now.
    const FileList::Originals now = told.empty() ? FileList::Originals() : files_->originals();
    for (const FileList::KnownFile& each : now.files)
        if (isInAny(told, toHostPath(each.entry.source))) unreadable_.insert(each.path);
    for (const FileList::FollowedFolder& each : now.folders)
        if (isInAny(told, each.source)) unreadable_.insert(each.path);
    for (Problem& each : *lost) {
        const auto there = files_->find(each.mediaPath);
        each.file.onDisc = there && there->onDisc;
        report(owner, hooks, std::move(each));
    }
    for (Problem& problem : files_->leftOut())
        if (!isInAny(told, toHostPath(problem.file.source)))
            report(owner, hooks, std::move(problem));
    reportMissing(owner, hooks, known, told);
}

/// Of what the loaded disc has already: it may lack a later version, and nobody records the files
/// and misses them.
void FileCheckJob::Check::reportMissing(Owner& owner, const Hooks& hooks,
                                        const FileList::Originals& known, const Told& told) {
    for (const FileList::KnownFile& file : known.onDiscToo) {
        if (owner.cancelled()) return;
        // Passed over are files told already, those not proven to be gone, and those chosen along
        // with their folder, from which a file may vanish without being missed.
        if (isInAny(told, toHostPath(file.entry.source)) ||
            problemOf(file.entry) != FET_MissingFile || isFollowed(file, known.folders))
            continue;
        Problem problem{FET_MissingFile, file.path, file.entry};
        problem.file.onDisc = true;
        report(owner, hooks, std::move(problem));
    }
}

void FileCheckJob::Check::lookAtFiles(Owner& owner, const Hooks& hooks) {
    const std::uint32_t total = std::max(files_->GetCatalogCounts().files, 1u);
    const std::function goesOn = [&](std::uint32_t done) {
        // Widened first: 50 million files times 100 is 5,000,000,000, more than 32 bits hold.
        const auto percent = static_cast<int>(std::uint64_t{done} * 100 / total);
        owner.progress([show = hooks.progress, percent] { show(percent); });
        return !owner.cancelled();
    };
    std::vector<std::u16string> doubtful;
    std::vector<FileList::Change> changed;
    recorder::Result result = recorder::Result::done;
    if (!checkedBefore_)
        result = qv(library::checkFiles, files_->catalog(), looks_, goesOn, doubtful, changed);
    const auto isKnown = [&](const std::u16string& path) { return unreadable_.contains(path); };
    // What lookAtFolders has put aside is neither renewed nor reported a second time.
    std::erase_if(changed, [&](const auto& file) { return isKnown(file.path); });
    std::erase_if(doubtful, isKnown);
    change(owner, [changed](FileList& files) { files.renewWhatIsRecorded(changed); });
    hasNewer_ = !changed.empty();
    // A cancelled check has to leave here, before its result could be thrown as a failure.
    if (!goesOn(total)) return;
    if (result != recorder::Result::done) throw QvResultToHResult(result);
    for (const std::u16string& path : doubtful) {
        if (owner.cancelled()) return;
        // The pass only raises doubts, and problemOf decides. A path no longer in the list, or a
        // file that is fine by now, is passed over.
        const auto entry = files_->find(path);
        if (const auto reason = entry ? problemOf(*entry) : std::nullopt)
            leaveOut(owner, hooks, {*reason, path, *entry});
    }
}

/// Opening them says nothing about what they hold.
void FileCheckJob::Check::readDoubtfulFiles(Owner& owner, const Hooks& hooks) {
    const auto files = doubtfulFiles();
    // Starting at 1 avoids a division by zero when all files are empty. Files of 60 and 39 bytes
    // make a total of 100, so reading both ends at 99 percent.
    std::uint64_t total = 1;
    for (const auto& [path, entry] : files) total += entry.size;
    std::uint64_t done = 0;
    const auto goesOn = [&](std::size_t bytes) {
        // A file may have grown since its size was listed; without the limit the percentage could
        // pass 100.
        done = std::min(done + bytes, total);
        const auto percent = static_cast<int>(done * 100 / total);
        owner.progress([show = hooks.progress, percent] { show(percent); });
        return !owner.cancelled();
    };
    for (const auto& [path, entry] : files) {
        if (owner.cancelled()) return;
        // When `goesOn` stops the reading, isReadable returns true, so a Cancel does not get the
        // file left out. FET_BadAudioFile is for one that problemOf finds nothing wrong with,
        // though it fails to read.
        if (!FailedFiles::ofProcess().isReadable(entry.source, goesOn))
            leaveOut(owner, hooks, {problemOf(entry).value_or(FET_BadAudioFile), path, entry});
    }
}

std::vector<std::pair<std::u16string, recorder::CatalogEntry>> FileCheckJob::Check::doubtfulFiles()
    const {
    std::vector<std::pair<std::u16string, recorder::CatalogEntry>> files;
    const FailedFiles& failed = FailedFiles::ofProcess();
    const std::set<dev_t> disks = failed.disks();
    if (disks.empty()) return files;
    for (const auto& [path, entry, identity] : files_->originals().files) {
        // Reading a file that is left out already would only cost time and report it twice.
        const bool isRead = !isLink(entry) && !unreadable_.contains(path);
        if (isRead && failed.isInDoubt(entry.source, disks)) files.emplace_back(path, entry);
    }
    return files;
}

void FileCheckJob::Check::leaveOut(Owner& owner, const Hooks& hooks, Problem problem) {
    unreadable_.insert(problem.mediaPath);
    report(owner, hooks, std::move(problem));
}

void FileCheckJob::Check::reportTooLarge(Owner& owner, const Hooks& hooks,
                                         const std::vector<std::u16string>& tooLarge) const {
    for (const std::u16string& path : tooLarge) {
        const auto file = files_->find(path);
        // The unlimited spread in shareOut runs before the unreadable files are set aside, so
        // `tooLarge` may name one that has been reported already.
        if (!unreadable_.contains(path) && file)
            report(owner, hooks, {FET_FileTooLargeForDisc, path, *file});
    }
}

// The check is shared with the work that Start begins, so it can outlive this job while a
// cancelled run comes to its end.
FileCheckJob::FileCheckJob(std::shared_ptr<FileList> files,
                           std::optional<std::uint32_t> blocksOfDisc, Client client,
                           Listing listing, bool checkedBefore)
    : files_(files),
      client_(std::move(client)),
      takeText_(std::move(listing.take)),
      check_(std::make_shared<Check>(std::move(files), blocksOfDisc, std::move(listing.make),
                                     std::move(listing.known), checkedBefore)) {}

HRESULT FileCheckJob::Start(Operation) {
    toldAt_ = GetTickCount();
    // These only store what they hear; the client is told by the next Poll.
    const Check::Hooks hooks{
        .progress = [this](int percent) { percent_ = percent; },
        .problem = [this](const Problem& problem) { news_.push_back(problem); }};
    work_.emplace(
        [check = check_, hooks](BackgroundWork::Owner& owner) { check->run(owner, hooks); },
        [this](const BackgroundWork::Outcome& outcome) {
            error_.result = resultOf([&] { cancelled_ |= !outcome.completed(); });
        });
    return S_OK;
}

// Only asks the work to stop. Poll returns kJobRunning until it has, and then kJobCancelled unless
// it failed, even if the work was completed in the meantime.
void FileCheckJob::Cancel() {
    cancelled_ = true;
    if (work_) work_->cancel();
}

HRESULT FileCheckJob::Poll() {
    if (!work_) return error_.result;
    if (!std::exchange(begun_, true)) client_.begun();
    // Asked before the news is told: work that ends in between is polled once more, and its last
    // problems still reach the client.
    const bool isDone = !work_->running();
    status_.awaited = check_->looks().slowest();
    if (!tellNews()) Cancel();
    if (!isDone) return kJobRunning;
    work_.reset();
    if (SUCCEEDED(error_.result)) {
        if (takeText_ && !cancelled_) takeText_(check_->takeText());
        // The flag is read twice: first so that a cancelled job does not call ended(), then again
        // because the client may have called Cancel from within it.
        const bool isCancelled = cancelled_ || client_.ended(check_->takeDiscs()) || cancelled_;
        // For a loaded list shareOut passes on the list itself, so the unreadable files leave it
        // only now, when the client has not objected.
        if (!isCancelled && files_->isLoaded()) files_->setAside(check_->unreadable());
        error_.result = isCancelled ? kJobCancelled : kJobDone;
    }
    return error_.result;
}

/// False to cancel.
bool FileCheckJob::tellNews() {
    // The news is taken out before the client is called, so problems that arrive during a callback
    // wait for the next Poll and do not disturb this loop. After a cancellation the rest is
    // dropped.
    for (const Problem& problem : std::exchange(news_, {})) {
        if (cancelled_ || client_.problem(problem)) return false;
    }
    // Also while nothing moves: the answer is how a client cancels.
    constexpr DWORD kLongestSilence = 100;
    // A new percentage is told at once, an unchanged one after 100 ms. The unsigned difference
    // survives the wrap of the tick count: from 4294967290 to 10 it is 16.
    if (percent_ == toldPercent_ && GetTickCount() - toldAt_ < kLongestSilence) return true;
    toldAt_ = GetTickCount();
    toldPercent_ = percent_;
    return !client_.progress(toldPercent_);
}

}  // namespace tovan::engine
