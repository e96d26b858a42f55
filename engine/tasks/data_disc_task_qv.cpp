/*
 * Records a project to a disc, a set of discs or an image file, copies it to a folder, and loads
 * discs that are to be added to. Recordings begin with Start or startWithoutDisc and go on through
 * overrides such as makePreparation, makeJob and OnJobEnd; OnFinished then enters the outcome in
 * the project and clears what belonged to that run. LoadDisc and UnloadDisc replace container_ as
 * a whole, so code that waits keeps its own pointer to the list. Scans and folder copies have busy
 * marks of their own beside isRunning().
 */
#include "engine/tasks/data_disc_task_qv.h"

#include "engine/disclib/disc_jobs.h"
#include "engine/tasks/file_report.h"
#include "engine/tasks/task_reports.h"
#include "platform/base/path_text.h"
#include "platform/window/run_aside.h"

namespace tovan::engine {
namespace {

/// Answers of a client that asks by a message box; all others end the copy.
constexpr LONG kTryAgain = 4;
constexpr LONG kLeaveOut = 5;

FileProblem toProblem(const CopyFileJob::Skipped& file) {
    return {file.reason, file.path, {.name = fileName(file.path), .source = file.path}};
}

std::vector<std::u16string> texts(const SAFEARRAY& array) {
    std::vector<std::u16string> all;
    for (const BSTR& text : array.elements<BSTR>()) all.push_back(text.str());
    return all;
}

}  // namespace

using recorder::Family;
using recorder::Medium;

HRESULT DataDiscTaskQv::AddFilesAndStart(StartDiscTaskType what, const SAFEARRAY& files) {
    // Files go to the root folder. If adding them fails, nothing is started; if the start fails,
    // they are not taken out again here.
    const HRESULT added = container_->AddFiles(u"\\", files);
    return FAILED(added) ? added : Start(what);
}

HRESULT DataDiscTaskQv::Cancel() {
    // The copy may already be over, in which case the weak reference yields nothing. The result is
    // that of the base class either way.
    if (const auto saving = saving_.lock()) saving->cancel();
    return DiscTask::Cancel();
}

HRESULT DataDiscTaskQv::put_ReportFileName(std::u16string_view name) {
    reportName_ = name;
    return S_OK;
}
HRESULT DataDiscTaskQv::put_ReportDiscTitle(std::u16string_view title) {
    discTitle_ = title;
    return S_OK;
}

HRESULT DataDiscTaskQv::get_RecordModeCD(RecordModeType* mode) {
    *mode = format_.of(Family::cd).mode;
    return S_OK;
}
HRESULT DataDiscTaskQv::get_RecordModeDVD(RecordModeType* mode) {
    *mode = format_.of(Family::dvd).mode;
    return S_OK;
}
HRESULT DataDiscTaskQv::get_RecordModeBD(RecordModeType* mode) {
    *mode = format_.of(Family::bluRay).mode;
    return S_OK;
}
HRESULT DataDiscTaskQv::get_RecordModeHD(RecordModeType* mode) {
    *mode = format_.of(Family::hdDvd).mode;
    return S_OK;
}
HRESULT DataDiscTaskQv::get_FileSystemHD(FileSystemTypeQv* systems) {
    *systems = format_.of(Family::hdDvd).systems;
    return S_OK;
}

HRESULT DataDiscTaskQv::put_BootablePath(std::u16string_view path) {
    // Has to be worked out before the path is overwritten. The container hears of a new path and
    // of one being removed, but not of none replacing none.
    const bool isNone = bootPath_.empty() && path.empty();
    bootPath_ = path;
    return isNone ? S_OK : container_->noteBootImage(path);
}
HRESULT DataDiscTaskQv::put_BootableType(BootImageType type) {
    bootType_ = type;
    return S_OK;
}
HRESULT DataDiscTaskQv::ClearBootable() {
    bootType_ = BIT_None;
    return put_BootablePath({});
}

void DataDiscTaskQv::setBootImage(const std::shared_ptr<FileList>& files) const {
    auto media = static_cast<recorder::BootMedia>(bootType_);
    // Without a path the type does not count, so one left over from earlier, even an unknown one,
    // is no error.
    if (bootPath_.empty()) media = recorder::BootMedia::none;
    constexpr int kKnown[] = {0, 1, BIT_Floppy144, BIT_Floppy288, BIT_HardDrive, BIT_NoEmulation};
    // The type comes from the client as a number and may be one that the enumeration does not
    // have.
    if (std::ranges::find(kKnown, static_cast<int>(media)) == std::end(kKnown)) {
        throw task_error::badBootType;
    }
    // The list and the path are captured by value, so the call refers to nothing in this task
    // while the disk is waited for.
    const auto set = [list = files, media, path = bootPath_] {
        return list->setBootImage(media, path);
    };
    const recorder::Result result = askDisk(bootPath_, set, task_error::noBootImage);
    if (result == recorder::Result::fileMissing) throw task_error::noBootImage;
    if (result != recorder::Result::done) throw QvResultToHResult(result);
}

HRESULT DataDiscTaskQv::EstimateDiscCount(LONG mediaSize, LONG* count) {
    *count = 0;
    // Also keeps the division below from dividing by zero.
    if (mediaSize <= 0) return E_INVALIDARG;
    // Rounds up: 5000 blocks count as 10000, and with a mediaSize of 4000 that is 13999 / 4000, so
    // 3 discs. An empty project gives 0. Just the total is looked at, not whether single files
    // fit.
    const std::uint64_t size = files()->GetCatalogCounts().blocks * 2;
    const auto room = static_cast<std::uint64_t>(mediaSize);
    *count = static_cast<LONG>((size + room - 1) / room);
    return S_OK;
}

std::shared_ptr<FileList> DataDiscTaskQv::filesToRecord() {
    // During a set this is the part for the current disc, otherwise the whole project.
    return set_.current() ? set_.current() : files();
}

MediaRequirement DataDiscTaskQv::neededMedia(StartDiscTaskType what) {
    MediaRequirement required = FilesTask::neededMedia(what);
    // Each disc of a set has to take its part.
    required.refusesSmaller = set_.current() != nullptr;
    // A disc of a set must hold the part planned for it. Before there is a current part, a project
    // that may be spread accepts any size, since the rest can go to further discs.
    if (required.refusesSmaller)
        required.least = required.blocks;
    else if (set_.allowsSeveral())
        required.least = 0;
    // Hands over which discs this set has already used.
    if (set_.current()) required.own = set_.recorded();
    return required;
}

std::unique_ptr<Job> DataDiscTaskQv::makePreparation(StartDiscTaskType phase, int done) {
    std::unique_ptr<Job> preparation = FilesTask::makePreparation(phase, done);
    // The boot image goes into the list of the first disc alone. It is set when the preparation is
    // made, so a bad type or a missing file stops the recording before its job is made.
    if (preparation && !set_.isPastFirst()) setBootImage(filesToRecord());
    return preparation;
}

std::unique_ptr<Job> DataDiscTaskQv::makeJob(StartDiscTaskType phase) {
    if (!image_) return FilesTask::makeJob(phase);
    const std::uint64_t blocks = recorded()->GetCatalogCounts().blocks;
    // Capped rather than cut off: a count just above 32 bits would otherwise turn into a tiny one
    // and choose far too small a medium.
    const auto counted = static_cast<std::uint32_t>(std::min<std::uint64_t>(blocks, UINT32_MAX));
    // No disc is there to tell the format, so the options come from the family of the smallest
    // disc that would take the files.
    const Medium medium = recorder::smallestDiscFor(counted).medium;
    return std::make_unique<FilesToImageJob>(image_->path, image_->type, medium, recorded(),
                                             format_.options(recorder::traits(medium).family));
}

HRESULT DataDiscTaskQv::OnJobEnd(Job& job, HRESULT result) {
    // For a disc its own fate decides, not the result, so a job that fails after the disc is
    // complete still counts as written.
    const bool isWritten =
        image_ ? SUCCEEDED(result) : job.GetStatus().fate == recorder::DiscFate::complete;
    if (isWritten && phase() == SDTT_Write) {
        const auto& changed = job.changedFiles();
        // Remembers the list that was written and the files that changed meanwhile; OnFinished
        // passes the latter to noteRecorded as exceptions.
        written_ = {recorded(), {changed.begin(), changed.end()}};
    }
    return FilesTask::OnJobEnd(job, result);
}

void DataDiscTaskQv::OnFinished(HRESULT result) {
    // Emptied while being read, so the next run cannot report this recording a second time.
    const auto written = std::exchange(written_, std::nullopt);
    // An image leaves no disc behind, and the drive is not asked about one.
    const auto disc = written && !image_ ? drive().unit().state().disc : std::nullopt;
    if (written) files()->noteRecorded(*written->files, disc, written->without);
    // Whoever hears of the end finds the whole project.
    files()->takeBack();
    if (written) files()->settleTold();
    isRecorded_ = SUCCEEDED(result);
    // Later another task may have put its own in.
    const auto now = loadedDisc_ ? loadedDisc_->drive->state().disc : std::nullopt;
    // True just after a failure that left the loaded disc as it was. With no loaded disc, or none
    // in the drive, it is false.
    isDiscUnchanged_ = !isRecorded_ && now && isSameDisc(*now, loadedDisc_->disc);
    // The set learns of a disc only after a success; after a failure it gets none.
    set_.end(isRecorded_ && hasDrive() ? drive().unit().state().disc : std::nullopt);
    // makeJob goes by this member, so the next Start would write an image again if it stayed.
    image_.reset();
}

GeneratedFile DataDiscTaskQv::generateFile(FileList& files) {
    const std::u16string title = format_.texts.label + set_.titleSuffix(discTitle_);
    // Uses the listing that the check of the files has delivered, and makes one from the list when
    // there is none.
    return {reportName_,
            listing_ ? fileReport(*listing_, title) : fileReport(fileListing(files, {}), title)};
}

FileCheckJob::Listing DataDiscTaskQv::prepareFile() {
    // Dropped first, so that a report cannot show the listing of an earlier run.
    listing_.reset();
    if (!generatesFile()) return {};
    return {fileListing, [this](std::string text) { listing_ = std::move(text); },
            set_.takeListing()};
}

HRESULT DataDiscTaskQv::SaveToImage(FileImageType type, std::u16string_view path) {
    if (path.empty()) return task_error::noImagePath;
    if (files()->isLoaded()) return task_error::imageOfLoadedDisc;
    if (files()->GetCatalogCounts().blocks == 0) return task_error::noFilesForImage;
    const auto attributes = GetFileAttributes(path);
    // An ordinary file of that name is no obstacle, but a folder or a read-only file is.
    if (attributes && *attributes & (FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_READONLY)) {
        return task_error::imageInTheWay;
    }
    // Comes before image_ is set, because a recording under way that still has to make its job
    // would then make one for the image.
    if (isRunning()) return task_error::busy;
    // Types other than FIT_ISO become gi.
    image_ = {std::u16string(path),
              type == FIT_ISO ? recorder::ImageType::iso : recorder::ImageType::gi};
    forgetRecorded();
    return startWithoutDisc(SDTT_Write);
}

// --- A disc that is added to ---

/// Also anew, when somebody else has written to the loaded disc. The project and the disc come
/// together in a list beside that of the project, which takes its place when nothing can go wrong
/// any more: else the project is what it was.
HRESULT DataDiscTaskQv::LoadDisc() {
    // Held for the whole call: it is compared with files() later, to notice whether the project
    // was replaced during the wait.
    const std::shared_ptr<FileList> before = files();
    const auto loaded = makeObject<FileContainerQv>();
    const HRESULT result = withDisc({NMT_DISC | NMT_NONBLANK | NMT_APPEND}, [&] {
        if (before->isLoaded() && isSameDisc(disc(), loadedDisc_->disc))
            throw task_error::alreadyLoaded;
        // With a disc loaded, going on takes the same disc with changed contents. The unchanged
        // one was refused above, and a different one is refused here.
        if (before->isLoaded() && !isLoadedDisc()) throw task_error::discGone;
        const recorder::Result read =
            loaded->files()->LoadDisc(drive().unit(), stopToken(), before->metDiscs());
        if (read == recorder::Result::importFailed) throw Build::loadFailed;
        if (read != recorder::Result::done) throw QvResultToHResult(read);
        const std::shared_ptr<Drive> unit = drive().sharedUnit();
        // Nothing is waited for from here on. Whoever has begun anew meanwhile has not asked for
        // this disc.
        if (files() != before) throw task_error::discRefused;
        container_->Renew(IFileSourcesQv::SleepingDisks::left);
        loaded->files()->merge(*before);
        // Once it is loaded, a recording finds out what its user can do without.
        const std::uint64_t needed = loaded->files()->GetCatalogCounts().blocks;
        if (!before->isLoaded() && needed > disc().free) throw task_error::doesNotFit;
        // Prefers the state of the drive after reading, and falls back on the disc that was found
        // at the start. The root folder is kept for isLoadedDisc to recognise the disc by.
        loadedDisc_ = {unit, unit->state().disc.value_or(disc()), loaded->files()->rootFolder()};
        isRecorded_ = false;
        unit->LockTray(true);
    });
    if (SUCCEEDED(result)) {
        // The exchange happens after the last step that can fail, and before the event, so
        // handlers already find the joined list.
        container_ = loaded;
        fire(Events::OnLoadDisc, loaded.get());
    } else if (!files()->isLoaded()) {
        // A first load that failed gives the disc up. When one was loaded before, it stays loaded
        // and its tray locked.
        letGoOfDisc();
    }
    return result;
}

/// Whether the disc in the drive is that, whatever was added to it since.
bool DataDiscTaskQv::isLoadedDisc() {
    const auto& [from, known, root] = *loadedDisc_;
    if (isSameVolume(disc(), known)) return true;
    // The known root folder lies beyond what is used on this disc, so it cannot be the same one,
    // and no reading is needed.
    if (!root || root->block >= disc().used()) return false;
    const auto look = [unit = drive().unit().unit(), folder = *root] {
        return hasRootFolder(unit, folder);
    };
    const std::optional<bool> isThere = askDisk({}, look, task_error::noAnswer);
    // A disc that cannot be read is an error, not a different disc.
    if (!isThere) throw task_error::readFailed;
    return *isThere;
}

void DataDiscTaskQv::letGoOfDisc() {
    const auto loaded = std::exchange(loadedDisc_, std::nullopt);
    // The tray stays locked while the disc is in use, but loadedDisc_ is empty by then in any
    // case.
    if (loaded && hasDrive() && !loaded->drive->isDiscInUse()) loaded->drive->LockTray(false);
}

HRESULT DataDiscTaskQv::UnloadDisc() {
    if (!files()->isLoaded()) return S_OK;
    if (isRunning()) return task_error::busy;
    // Keeps the old list alive when container_ is replaced; from then on files() is the new, empty
    // one.
    const std::shared_ptr<FileList> before = files();
    container_ = makeObject<FileContainerQv>();
    // Three steps carry the project over: its own files, what exists only on the disc, and, after
    // a successful recording, the edits made since.
    files()->merge(*before);
    files()->putBackOnlyOnDisc(before->onlyOnDisc());
    // Else they are done again when the disc is loaded again.
    if (isRecorded_) files()->putBack(before->editsAfterRecording());
    forgetRecorded();
    letGoOfDisc();
    return S_OK;
}

/// Nothing can be added to the list of a disc that has changed.
void DataDiscTaskQv::settled() {
    if (!keepsDisc()) UnloadDisc();
}

HRESULT DataDiscTaskQv::get_DiscLoaded(VARIANT_BOOL* loaded) {
    *loaded = files()->isLoaded();
    return S_OK;
}

// --- The scan ---

HRESULT DataDiscTaskQv::ClearScanCategories() {
    scan_.clearCategories();
    return S_OK;
}

HRESULT DataDiscTaskQv::AddScanCategory(std::u16string_view name, const SAFEARRAY& extensions,
                                        const SAFEARRAY& includePaths,
                                        const SAFEARRAY& excludePaths) {
    return scan_.addCategory(
        {std::u16string(name), texts(extensions), texts(includePaths), texts(excludePaths)});
}

HRESULT DataDiscTaskQv::Scan(ScanFlagType flags, const SAFEARRAY& paths, LONG timeLo, LONG timeHi) {
    if (scan_.isRunning() || isRunning()) return task_error::busy;
    // Handlers of the scan's events may release the task, so it holds a reference to itself until
    // the scan returns.
    const ComPtr<DataDiscTaskQv> alive(this);
    const std::shared_ptr<FileList> list = files();
    const auto since = std::uint64_t{static_cast<DWORD>(timeHi)} << 32 | static_cast<DWORD>(timeLo);
    const auto progress = [this](const FileScan& scan) {
        VARIANT_BOOL cancel = false;
        fire(Events::OnScanProgress, static_cast<LONG>(scan.filesFound()),
             kilobytesOf(scan.bytesFound()), scan.percent(), &cancel);
        return cancel;
    };
    return scan_.run(
        texts(paths), since, flags, list,
        {.begun = [this] { fire(Events::OnScanStart, true); },
         .progress = progress,
         .found = [this] { container_->noteCategoriesWithOlderFiles(scan_.withOlderFiles()); },
         .ended =
             [this, list] {
                 container_->noteNotAdded(scan_.notAdded());
                 // With an empty list there is no file check to come that would name what was left
                 // out, so it is told now, before the end.
                 if (list->GetCatalogCounts().files == 0) tellLeftOut(*list);
                 fire(Events::OnScanEnd);
             }});
}

/// What a check of the files would tell, where there are none to check.
void DataDiscTaskQv::tellLeftOut(const FileList& list) {
    const FileCheckJob::Client client = tellChecks();
    // The answers are not looked at, as there is nothing left to stop.
    for (const FileProblem& each : list.leftOut()) client.problem(each);
}

HRESULT DataDiscTaskQv::IsCategoryFileFound(std::u16string_view category, VARIANT_BOOL* found) {
    *found = scan_.hasFound(category);
    return S_OK;
}

// --- A set of discs ---

HRESULT DataDiscTaskQv::put_EnableSpreading(VARIANT_BOOL enable) {
    set_.allowSeveral(enable);
    return S_OK;
}

HRESULT DataDiscTaskQv::SetupCatalog(LONG* mediaSize, LONG* discCount) {
    *mediaSize = *discCount = 0;
    if (files()->isLoaded()) return task_error::alreadyLoaded;
    if (files()->GetCatalogCounts().blocks == 0) return task_error::nothingToWrite;
    // Who has files shared out anew still means the same disc.
    if (set_.size() == 0) keepDiscUnerased();
    set_.clear();
    const NeedMediaType usual = NMT_DISC | NMT_BLANK;
    // A project that may be spread can begin on a disc of any size; otherwise the disc has to take
    // all of it.
    const MediaRequirement required{.need = mediaType() ? mediaType() : usual,
                                    .least = set_.allowsSeveral() ? 0 : leastRoom(*files())};
    const HRESULT result = withDisc(required, [&] {
        // The plan counts on the room of this disc, so the tray remains locked until
        // UnsetupCatalog.
        drive().unit().LockTray(true);
        if (!set_.allowsSeveral()) checkRoom(*files(), disc().free);
        set_.plan(files(), roomForFiles(),
                  checkCallbacks({Events::OnCatalogFileStart, Events::OnCatalogFileCheckProgress,
                                  Events::OnCatalogFileError, Events::OnCatalogFileEnd}),
                  generatesFile() ? fileListing : nullptr, stopToken());
        *mediaSize = static_cast<LONG>(disc().free * 2);
        *discCount = set_.size();
        VARIANT_BOOL cancel = false;
        fire(Events::OnDiscNeededCount, *discCount, *mediaSize, &cancel);
        // The plan already exists here. Throwing leads to UnsetupCatalog below, which drops it and
        // unlocks the tray.
        if (cancel) throw task_error::noMedia;
    });
    if (FAILED(result)) UnsetupCatalog();
    return result;
}

/// Blocks of each disc that files can have.
std::uint32_t DataDiscTaskQv::roomForFiles() const {
    std::uint64_t kept = 0;
    if (disc().family() == Family::bluRay) kept += Build::blocksKeptOnBluRay;
    if (generatesFile()) {
        // The report without its listing, for which the check leaves room.
        kept += fileReport("", format_.texts.label).size() / recorder::kDataBlock + 1;
    }
    // Keeping back more than there is gives 0: with 3000 blocks free and 5000 to keep, 3000 are
    // subtracted, and the number cannot wrap round.
    return static_cast<std::uint32_t>(disc().free - std::min<std::uint64_t>(kept, disc().free));
}

HRESULT DataDiscTaskQv::UnsetupCatalog() {
    set_.clear();
    keepDiscUnerased();
    if (!hasDrive()) return task_error::noDrive;
    if (!drive().unit().isBusy()) drive().unit().LockTray(false);
    return S_OK;
}

HRESULT DataDiscTaskQv::RecordDisc(StartDiscTaskType what, LONG disc) {
    if (isRunning()) return task_error::busy;
    // An index that the set does not accept starts nothing.
    return set_.begin(disc) ? Start(what) : E_INVALIDARG;
}

bool DataDiscTaskQv::OnInsertMedia(DriveQv& drive, NeedMediaType need) {
    if (!set_.isPastFirst()) return FilesTask::OnInsertMedia(drive, need);
    VARIANT_BOOL cancel = false;
    fire(Events::OnInsertNextMedia, &drive, need, &cancel);
    return !cancel;
}

// --- A folder ---

HRESULT DataDiscTaskQv::put_SyncJob(VARIANT_BOOL sync) {
    isSync_ = sync;
    return S_OK;
}

std::u16string DataDiscTaskQv::awaitedBesideRuns() const {
    // Names the path being waited for, looking at the preparation first, then at a running copy
    // and last at the scan.
    if (isPreparing_) return preparing_.slowest();
    const auto saving = saving_.lock();
    return saving ? saving->awaited() : scan_.awaited();
}

HRESULT DataDiscTaskQv::SaveToPath(std::u16string_view folder) {
    // Covers the preparation too, because events handled during that wait could call this method
    // again while saving_ is still empty.
    if (isPreparing_ || !saving_.expired() || isRunning() || scan_.isRunning())
        return task_error::busy;
    while (folder.ends_with(u'\\')) folder.remove_suffix(1);
    const std::u16string target(folder);
    const ComPtr<DataDiscTaskQv> alive(this);
    const auto places = std::make_shared<std::vector<CopyPlace>>();
    isPreparing_ = true;
    // Lists, settings and places are fetched here, on the calling side, and handed over as copies
    // or shared pointers, so the work aside does not reach into the task.
    const HRESULT prepared = runAside(
        [=, isSync = isSync_, list = files(), scanned = scan_.places(), job = preparing_] {
            const DiskLook look(job, toHostPath(target));
            *places = placesIn(target, *list, scanned->pathTo(target + u'\\'));
            if (places->empty()) throw task_error::nothingToWrite;
            const bool isDrive = target.ends_with(u':');
            // Earlier copies are on a disk. Without it, a new folder would be on another.
            const bool isThere =
                isSync ? GetFileAttributes(target).has_value() : makeFolder(target);
            if (!isDrive && !isThere) throw task_error::targetInTheWay;
        },
        [this] { return !tellChecks().progress(0); });
    isPreparing_ = false;
    // Giving up the wait arrives as E_ABORT and is told as a refusal by the client.
    if (FAILED(prepared)) return prepared == E_ABORT ? task_error::discRefused : prepared;
    return resultOf([&] {
        const auto copy = std::make_shared<FolderCopy>(target, std::move(*places), isSync_,
                                                       saver(target), files()->movedSource());
        saving_ = copy;
        // The copy begins by checking its files. OnSaveToPathStart follows from the begin callback
        // once the client has accepted what is lacking.
        fire(Events::OnFileCheckStart);
        const HRESULT started = copy->start();
        if (FAILED(started)) throw started;
    });
}

FolderCopy::Client DataDiscTaskQv::saver(const std::u16string& folder) {
    const ComPtr<DataDiscTaskQv> alive(this);
    // Shared, because the callbacks are copied into the client separately and must see the same
    // flag. It parts the checking from the copying.
    const auto hasBegun = std::make_shared<bool>(false);
    const auto begin = [alive, hasBegun, leftOut = files()->leftOut()](const auto& unreadable) {
        std::vector<FileProblem> problems = leftOut;
        std::ranges::transform(unreadable, std::back_inserter(problems), toProblem);
        *hasBegun = alive->checkForSaving(problems);
        if (*hasBegun) alive->fire(Events::OnSaveToPathStart);
        return *hasBegun;
    };
    const auto replace = [alive](const std::u16string& target) {
        // A client that leaves the answer alone cancels the copy.
        LONG answer = RRT_Cancel;
        alive->fire(Events::OnSaveToPathReplace, target, &answer);
        return static_cast<ReplaceResultType>(answer);
    };
    const auto failed = [alive](LONG error, const std::u16string& path) {
        using enum CopyDecisions::Failure;
        LONG answer = 0;
        alive->fire(Events::OnSaveToPathError, error, path, &answer);
        if (answer == kTryAgain) return retry;
        return answer == kLeaveOut ? skip : cancel;
    };
    const auto lacksRoom = [alive, failed, folder](std::uint64_t missing) {
        // Noted before the question, so the missing amount is known by the time the client has to
        // answer.
        alive->noteMissingRoom(missing);
        return failed(task_error::diskFull, folder);
    };
    const auto progress = [alive, hasBegun](const JobStatus& status) {
        // Until copying has begun, progress goes out as that of a file check.
        if (!*hasBegun) return alive->tellChecks().progress(0);
        VARIANT_BOOL cancel = false;
        alive->fire(Events::OnSaveToPathProgress, makeObject<TaskProgressQv>(status).get(),
                    &cancel);
        return static_cast<bool>(cancel);
    };
    const auto ended = [alive](HRESULT result, const std::vector<CopyFileJob::Skipped>& skipped) {
        // From here on somebody may start the next one.
        alive->saving_.reset();
        std::vector<FileProblem> problems;
        std::ranges::transform(skipped, std::back_inserter(problems), toProblem);
        // Skipped files do not spoil the result if the client accepts them. After a failure they
        // are not told at all.
        const bool isWhole =
            SUCCEEDED(result) && (problems.empty() || alive->checkForSaving(problems));
        alive->fire(Events::OnSaveToPathEnd, isWhole);
    };
    return {{begin, replace, failed, lacksRoom}, progress, ended};
}

/// Tells of what is not saved, as when files are checked for a disc; false when the client does not
/// go on without it.
bool DataDiscTaskQv::checkForSaving(const std::vector<FileProblem>& problems) {
    const FileCheckJob::Client client = tellChecks();
    // Stops at the first problem to which the client answers true, and then ended is not called.
    // Otherwise ended has the last word, where true again means stop.
    return std::ranges::none_of(problems, client.problem) && !client.ended({});
}

}  // namespace tovan::engine
