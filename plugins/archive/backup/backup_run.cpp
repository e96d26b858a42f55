/*
 * Carries one backup from begin() to its report, as a chain of steps with questions to the disks
 * in between, which are answered in the background. First the folders are examined and objections
 * settled, then files are searched for, and at last they are copied to a folder or recorded to a
 * disc. The steps share today_, the folders as they are now, ends_, what was found out about them,
 * and look_, the state of the search. Where a question to the user may have taken time, the disks
 * are looked at again, since they may have been exchanged meanwhile.
 */
#include "plugins/archive/backup/backup_run.h"

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/scan_folders.h"
#include "engine/interfaces/task_errors.h"
#include "launcher/hubapi/interfaces/pane_flags.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/system/folders.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "platform/system/silent_disks.h"
#include "platform/system/tree_walk.h"
#include "platform/system/volumes.h"
#include "platform/window/message_loop.h"
#include "platform/window/run_aside.h"
#include "plugins/archive/plugin.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/places.h"
#include "plugins/framework/time_stamps.h"

namespace tovan::ferrow {
namespace {

using plugin::Failure;

/// Those elsewhere do not matter to the backup of that folder, and of those on a disk that keeps
/// silent nobody knows.
std::vector<std::u16string> withoutVanishedIn(const std::u16string& folder,
                                              std::vector<std::u16string> images) {
    // The order matters: GetFileAttributes comes last, so that it is not called for a disk that is
    // known to keep silent.
    std::erase_if(images, [&](const std::u16string& path) {
        const std::string host = toHostPath(path);
        return isWithin(host, toHostPath(folder)) && silentDiskOf(host).empty() &&
               !GetFileAttributes(path);
    });
    return images;
}

/// As the page names them; empty when it takes all files.
std::u16string namesOf(const FileKinds& kinds, const plugin::PluginHost& host) {
    if (std::ranges::count(kinds, kAllFiles, &FileKind::bit)) return {};
    std::vector<std::u16string> names;
    for (const FileKind& kind : kinds) names.push_back(GetCategoryName(host, categoryOf(kind.bit)));
    return joined(names, u", ");
}

// Compares the disks alone. A folder that has vanished from the same disk is left to checkEnds().
bool areOnSameDisks(const BackupFolders& one, const BackupFolders& other) {
    return one.source.place.disk == other.source.place.disk &&
           one.destination.place.disk == other.destination.place.disk;
}

/// Several backups may speak at once, and each says which it is.
plugin::TaskHost hostFor(const BackupSchedule& job, const plugin::TaskHost& host) {
    // Holds copies of the job and the host, since texts are phrased long after this returns. The
    // name is looked up anew for each text.
    return host.speakingFor([job, host](const std::u16string& text) {
        return phrasedFor(Schedules(host).underNewName(job), host, text);
    });
}

}  // namespace

bool BackupRun::isUnattended(const BackupSchedule& job, BackupAgenda::Asker asker) {
    return asker == BackupAgenda::Asker::clock && !job.asksFirst();
}

// host_ is made from job_, because job has been moved from by then. The recorder's hooks hold this
// object's address, so it has to stay where it is as long as they may be called.
BackupRun::BackupRun(const plugin::TaskHost& host, BackupSchedule job, bool isUnattended,
                     Place place, Hooks hooks)
    : job_(std::move(job)),
      isUnattended_(isUnattended),
      host_(hostFor(job_, host).in(place)),
      folders_(host_),
      hooks_(std::move(hooks)),
      recorder_(host_, std::u16string(kBackupHelp),
                {.SetRunState = hooks_.setRunState,
                 .OnRunFinished = hooks_.ended,
                 .GetScanSourcePath = [this] { return today_.source; },
                 // run() goes on once the scan has returned.
                 .OnScanEnd = [] {},
                 .OnDiscSize =
                     [this](LONG kilobytes) {
                         // The same size reported twice is passed on once.
                         if (std::exchange(discKB_, kilobytes) != kilobytes) hooks_.measured();
                     },
                 .OnImageWritten = [this](const auto& path) { folders_.noteImage(path); },
                 .OnComplete = [this] { noteAgreed(); },
                 .GetCopyOwners = [this] { return owners_; },
                 .GetRemark = [this] { return remark(); },
                 .IsNamesake = [this](const auto& path) { return ends_.namesakes.contains(path); },
                 .OnSaveToPathStart = [this] { noteCopies(); },
                 .OnSaveToPathEnd = [this](bool success) { OnSaveToPathEnd(success); },
                 .LooksAgain = [this] { return looksAgain(); },
                 .OnFailure = [this](const Failure& failure) { return tell(failure); },
                 .OnSuccess = [this](const plugin::Completion& success) { return tell(success); }}),
      disks_(host_, hooks_.whoWaitsFor) {}

// May come in the middle of a run. The steps read isUnattended_ when they are reached, so those
// still to come may ask their questions.
void BackupRun::attend() {
    isUnattended_ = false;
    recorder_.attend();
}

// The flag is for an answer that is still on its way: goOnAfter() then ends with declined in place
// of the next step. The recorder is told as well, for what it is doing itself.
void BackupRun::stop() {
    isStopped_ = true;
    recorder_.stop();
}

// Also starts the run over when goOnWithAnswers() finds other disks, so today_ is worked out anew
// here and not in the constructor. The question takes copies of the folder and the images, and
// run() gets its findings.
void BackupRun::begin() {
    today_ = folders_.today(job_);
    recorder_.BeginRun({.destination = today_.destination,
                        .isUnattended = isUnattended_,
                        .layout = job_.terms.layout,
                        .verifies = job_.terms.verifies,
                        .source = today_.source,
                        .kinds = namesOf(job_.terms.kinds, host_),
                        .changedSince = today_.types & kChangedSince
                                            ? plugin::formatMoment(today_.changedSince)
                                            : u""});
    goOnAfter(
        [ends = UsedFolders::Question(host_, job_, today_), source = today_.source,
         images = folders_.images()] {
            return Findings{ends(), withoutVanishedIn(source, images)};
        },
        [this](const Findings& found) { return run(found); });
}

// Asks in the background and then has `next` take the following step. What `next` returns is the
// result of the run so far: S_OK when it has asked another question or has already reported why it
// ends, else an error to be reported here. It runs inside resultOf() because steps such as
// checkDestination() throw.
template <class Question, class Next>
void BackupRun::goOnAfter(Question question, Next next) {
    disks_.ask(std::move(question), [this, next](const auto& answer) {
        if (!answer) silentPlace_ = disks_.place();
        const HRESULT result =
            answer && !isStopped_ ? resultOf([&] { return next(*answer); }) : run_error::declined;
        // Both errors may come from a disk that was unplugged meanwhile, so blameDisks() looks
        // before anything is reported.
        const bool isEndUnusable =
            result == task_error::targetInTheWay || result == run_error::scanFailed;
        isEndUnusable ? blameDisks(result) : recorder_.ReportError(result, false);
    });
    // Nobody is there to give up.
    if (isUnattended_)
        disks_.giveUpAfter(plugin::DiskQuestion::kLongestAnswer, [this] { failForSilentDisk(); });
}

void BackupRun::failForSilentDisk() {
    silentPlace_ = disks_.place();
    recorder_.ReportError(
        Failure{host_.ownText(text::kFolderSilent, shownPath(silentPlace_)), Failure::kMayRetry});
}

// An objection is the number of a text, and 0 means that there is none. The images are kept first,
// since StartScan() passes over those that folders_ has.
HRESULT BackupRun::run(Findings found) {
    folders_.keepImages(found.images);
    ends_ = std::move(found.ends);
    if (const int objection = ends_.objection()) {
        recorder_.ReportError(Failure{host_.ownText(objection)});
        return S_OK;
    }
    // Taken before the question, so that goOnWithAnswers() can tell whether somebody was kept
    // waiting by it.
    const int waits = host_.waits();
    if (!isUnattended_) awaitDiskOf(folders_.askForOwnDisk(today_, ends_));
    // awaitDiskOf() leaves this empty when no folder was named, and the run goes on.
    if (!awaitedFolder_.empty()) return run_error::declined;
    return goOnWithAnswers(waits, [this] { return joinOthers(); });
}

HRESULT BackupRun::joinOthers() {
    if (!checkEnds(ends_)) return S_OK;
    const int waits = host_.waits();
    // Unattended, mayJoinOthers() has reported the reason itself. Otherwise the user has said no,
    // which is declined.
    if (!mayJoinOthers()) return isUnattended_ ? S_OK : run_error::declined;
    return goOnWithAnswers(waits, [this] {
        // Another one is the backup's own only once something was saved.
        if (!isOnAgreedDisk()) folders_.noteDisks(job_, ends_);
        // A schedule has them from when it was saved.
        if (job_.id == kManualRun) job_.terms.useFoldersOf(ends_.kinds);
        return look();
    });
}

// Takes the next step at once if host_.waits() is what it was. If it went from 2 to 3, say, a
// question was open and a disk may have been exchanged, so both are looked at again. On the same
// disks the run goes on with the ends_ it has; on others those findings are worthless, and it
// begins anew.
template <class Next>
HRESULT BackupRun::goOnWithAnswers(int waitsBefore, Next next) {
    if (host_.waits() == waitsBefore) return next();
    goOnAfter([today = today_, former = formerEnds()] { return BackupFolders::of(today, former); },
              [this, next](const BackupFolders& now) {
                  if (areOnSameDisks(now, ends_)) return next();
                  begin();
                  return S_OK;
              });
    return S_OK;
}

// Is run again by looksAgain() for a search that has become outdated, so what it does must bear
// repeating. A failed scan reaches goOnAfter() as scanFailed and is followed by blameDisks().
HRESULT BackupRun::look() {
    const bool isFirst = !look_;
    CheckError(StartScan());
    // The end of the program leaves half a search, of which nothing follows. The next start tells
    // that the backup was interrupted.
    if (!MessageLoop::pump(0)) return S_OK;
    if (recorder_.wasScanCancelled()) return run_error::declined;
    if (!isFirst) recorder_.noteFoundAnew();
    if (!recorder_.hasFoundFiles()) return recorder_.endCopy() ? S_OK : endWithoutFiles();
    if (!acceptsKinds()) return run_error::declined;
    // Once given, the turn is kept through later searches, so the run does not line up behind
    // others again. Without it, takeTurn() has left the report to the recorder.
    hasTurn_ = hasTurn_ || takeTurn();
    if (!hasTurn_) return S_OK;
    // The disk may have been unplugged during the scan, a question about it or the wait for others.
    goOnAfter(
        [today = today_, former = formerEnds(), folders = recorder_.top().folders,
         others = ends_.otherSources] { return CopyTarget::of(today, former, folders, others); },
        [this](const CopyTarget& target) { return RecordBackup(target); });
    return S_OK;
}

// True means that a new search is on its way and the caller has to leave off; look() comes back to
// the copying by itself. isForItsAge is set before the search, because StartScan() overwrites
// look_->waits, with which it is worked out.
bool BackupRun::looksAgain() {
    if (!isOutdated()) return false;
    look_->isForItsAge = look_->waits == host_.waits();
    goOnAfter([today = today_, former = formerEnds()] { return BackupFolders::of(today, former); },
              [this](const BackupFolders& now) { return checkEnds(now) ? look() : S_OK; });
    return true;
}

bool BackupRun::isOutdated() const {
    // A copy that takes long is followed by one of what has changed meanwhile. That is the last,
    // since some files change all the time.
    constexpr DWORD kLong = 60'000;
    // A search that ended at tick 10,000 is old at 75,000, as 65,000 is more than 60,000, but not
    // yet at 70,000. After a search made for its age, only another wait makes it outdated.
    const bool isOld = !look_->isForItsAge && GetTickCount() - look_->endedAt > kLong;
    return isOld || look_->waits != host_.waits();
}

// Asks the user about the found kinds at the first search, and later only if one of those accepted
// before is missing. With photos and music accepted, photos alone ask again, while photos, music
// and films do not. Once copies were begun nobody is asked, but CheckScanResult() may still
// refuse.
bool BackupRun::acceptsKinds() {
    std::vector<std::u16string> found = recorder_.foundCategories();
    const bool isKnown =
        !look_->kinds.empty() && std::ranges::all_of(look_->kinds, [&](const auto& kind) {
            return std::ranges::count(found, kind) > 0;
        });
    const bool isAsked = !isUnattended_ && !isKnown && !hasCopies_;
    if (!recorder_.CheckScanResult(isAsked)) return false;
    look_->kinds = std::move(found);
    return true;
}

// Tells an empty search that is good news, since nothing has changed, from one that is a failure.
// Where help is offered and the user turns it down, the run counts as declined; otherwise it ends
// with nothingToWrite.
HRESULT BackupRun::endWithoutFiles() {
    isWithoutFiles_ = true;
    const EmptySearch search = emptySearch();
    switch (search.end()) {
        case EmptySearch::End::nothingNew:
            reportNothingChanged(search.absentKinds());
            return S_OK;
        case EmptySearch::End::offersHelp:
            if (!recorder_.CheckScanResult(true)) return run_error::declined;
            break;
        case EmptySearch::End::failure:
            break;
    }
    return task_error::nothingToWrite;
}

// Has to follow the search, since the older kinds and the number of problems are what it left
// behind.
EmptySearch BackupRun::emptySearch() const {
    EmptySearch search{
        .olderKinds = recorder_.container().query<IScanFoldersQv>()->GetCategoriesWithOlderFiles(),
        .isDateInFuture = today_.hasFutureDate(),
        .hasLeftOut = recorder_.problemCount() > 0,
        .isUnattended = isUnattended_};
    for (const FileKind& kind : job_.terms.kinds) search.kinds.push_back(kind.name);
    return search;
}

void BackupRun::reportNothingChanged(const std::vector<std::u16string>& absentKinds) {
    const SYSTEMTIME& since = today_.changedSince;
    const std::u16string then = plugin::formatMoment(since);
    std::u16string whole = host_.ownText(text::kNothingChanged, then);
    if (!absentKinds.empty())
        whole += u'\n' + host_.ownText(text::kKindsWithoutFiles, joined(absentKinds, u", "));
    // What was left out may have held some of those.
    recorder_.reportNothingNew(whole, host_.ownText(text::kNothingElseChanged, then));
}

// The destination comes first, and the source is not looked at if that fails, so one reason is
// reported and not two. On false the caller just returns S_OK.
bool BackupRun::checkEnds(const BackupFolders& ends) {
    return checkDestination(ends.destination) && checkSource(ends.source);
}

bool BackupRun::checkSource(const FolderFacts& facts) {
    if (facts.state == FolderState::there) return true;
    // What another disk has in its place would replace the copies of this one.
    return lacks(today_.source,
                 facts.isDiskReplaced() ? text::kSourceOnOtherDisk : text::kScanFailed, facts);
}

/// The engine would make a missing folder, and so fill the system's disk in place of one that is
/// unplugged.
bool BackupRun::checkDestination(const FolderFacts& facts) {
    const std::u16string& destination = today_.destination;
    if (destination.empty()) throw task_error::noDrive;
    if (unpluggedUnit(destination)) return lacks(destination, text::kRecorderMissing);
    // A disc drive passes whatever the state says, as RecordToDisc() looks for the drive itself.
    if (plugin::IsOpticalDrive(destination) || facts.state == FolderState::there) return true;
    // A replaced disk is named before one that is away, and a folder missing from a disk that is
    // there comes last.
    const bool isAway = facts.state == FolderState::disconnected;
    return lacks(destination,
                 facts.isDiskReplaced() ? text::kOnOtherDisk
                 : isAway               ? text::kDestinationMissing
                                        : text::kDestinationGone,
                 facts);
}

// Attended, the user decides. By the clock nobody can, so meeting another backup is reported as a
// failure that may be retried.
bool BackupRun::mayJoinOthers() {
    if (!isUnattended_) return folders_.confirmSharing(job_, today_.destination, ends_);
    if (!UsedFolders::meetsOthers(job_, ends_)) return true;
    recorder_.ReportError(Failure{folders_.objectionToSharing(today_, ends_), Failure::kMayRetry});
    return false;
}

// Returns false in any case, so that a check can report and refuse in one statement. Only a
// disconnected disk is waited for: a folder deleted from a disk that is there would not come back
// with it.
bool BackupRun::lacks(const std::u16string& folder, int why, const FolderFacts& facts) {
    if (facts.state == FolderState::disconnected) awaitDiskOf(folder);
    recorder_.ReportError(Failure{host_.ownText(why, shownPath(folder)), Failure::kMayRetry});
    return false;
}

// Takes a folder as it is today but keeps it as it was chosen. If the record has E:\Photos and the
// disk is now F:, F:\Photos comes in and E:\Photos is kept. What is not the source counts as the
// destination.
void BackupRun::awaitDiskOf(const std::u16string& folder) {
    const bool isSource = folder == today_.source;
    if (!folder.empty()) awaitedFolder_ = isSource ? job_.record.source : job_.record.destination;
}

// If an end has gone, checkEnds() reports that instead of the error. Else the error stands, and a
// failed scan names the source. The step returns S_OK, so goOnAfter() does not come back here with
// the same error.
void BackupRun::blameDisks(HRESULT otherwise) {
    const auto look = [today = today_, former = formerEnds()] {
        return BackupFolders::of(today, former);
    };
    goOnAfter(look, [this, otherwise](const BackupFolders& now) {
        if (!checkEnds(now)) return S_OK;
        if (otherwise == run_error::scanFailed)
            lacks(today_.source, text::kScanFailed);
        else
            recorder_.ReportError(otherwise, false);
        return S_OK;
    });
}

HRESULT BackupRun::StartScan() {
    const BackupRecord& record = today_;
    // The date filter alone chooses no files.
    if (!(record.types & ~kChangedSince)) return run_error::noFileTypes;
    // Who backs up their very folder means them too.
    std::vector<std::u16string> passedOver = folders_.images();
    std::erase_if(passedOver, [&](const std::u16string& image) {
        return isWithin(toHostPath(record.source), toHostPath(parentFolder(image)));
    });
    CheckError(recorder_.scanFor(job_.terms.kinds, passedOver));
    const auto files = recorder_.container();
    // Else a second search would add to the files of the first.
    CheckError(files->RemoveAllFiles());
    files.query<IScanFoldersQv>()->KnowAs(record.source, ends_.copiedAs.path);
    const FILETIME since =
        record.types & kChangedSince ? SystemTimeToFileTime(record.changedSince).value_or(0) : 0;
    // Made once and then kept, since isForItsAge and the accepted kinds have to outlast a repeated
    // search. The waits are noted before the scan, so a question during it makes the search
    // outdated.
    if (!look_) look_.emplace();
    look_->waits = host_.waits();
    // The 64-bit time goes in two halves, the lower first. 0x01DA000080000000 gives 0x80000000,
    // negative as a LONG, and 0x01DA0000, so the halves have to be joined by their bits. Without a
    // filter both are 0.
    const HRESULT result =
        recorder_.ScanCategories(static_cast<LONG>(since), static_cast<LONG>(since >> 32), true);
    look_->endedAt = GetTickCount();
    return FAILED(result) ? run_error::scanFailed : S_OK;
}

bool BackupRun::takeTurn() {
    const std::u16string& destination = today_.destination;
    const auto drive = thePlugin().drive(std::u16string_view(destination));
    return recorder_.takeTurnOrReport(
        drive ? plugin::placeOf(host_, drive.get())
              : plugin::SharedPlace{destination, shownPath(destination)});
}

HRESULT BackupRun::RecordBackup(const CopyTarget& target) {
    // The facts are fresh here, unlike those in ends_. Either check has reported or asked on its
    // own when it stops the step.
    if (!checkEnds(target.ends) || looksAgain()) return S_OK;
    return plugin::IsOpticalDrive(today_.destination) ? RecordToDisc() : copyToFolder(target);
}

HRESULT BackupRun::copyToFolder(const CopyTarget& target) {
    // Each file would be taken for its own, unchanged copy.
    if (!target.folderInSource.empty()) {
        recorder_.ReportError(
            Failure{host_.ownText(text::kCopyIntoSource, shownPath(target.folderInSource))});
        return S_OK;
    }
    // The engine would blame each file in turn.
    if (!target.takesFiles) return task_error::targetInTheWay;
    // Set before SaveToPath(), because the hooks called during it read them: noteCopies() the
    // destination and GetCopyOwners the owners.
    destination_ = target.ends.destination;
    owners_ = target.owners;
    recorder_.task().put_SyncJob(true);
    return recorder_.task().SaveToPath(today_.destination);
}

// The disks on record, but with those that the user has agreed to in this run in their place.
// Until noteAgreed() stores these, a new look would otherwise take an accepted disk for a wrong
// one.
BackupEnds BackupRun::formerEnds() const {
    BackupEnds former = folders_.endsOf(job_);
    if (!ends_.source.agreedAt.empty()) former.source.agreed = ends_.source.place;
    if (!ends_.destination.agreedAt.empty()) former.destination.agreed = ends_.destination.place;
    return former;
}

bool BackupRun::isOnAgreedDisk() const {
    return !ends_.source.agreedAt.empty() || !ends_.destination.agreedAt.empty();
}

void BackupRun::noteAgreed() const {
    if (isOnAgreedDisk()) folders_.noteDisks(job_, ends_);
}

// Runs as the saving starts. The copy is marked unfinished before it is made, so the mark is still
// there if the program ends halfway; tell() removes it after success.
void BackupRun::noteCopies() {
    hasCopies_ = true;
    folders_.noteUnfinished(job_, destination_.place, true);
    folders_.noteSharing(ends_);
    folders_.noteCopies(ends_.copiedAs, ends_.destination, job_.terms.kinds);
}

HRESULT BackupRun::RecordToDisc() {
    // This engine is not told when a drive is plugged in.
    thePlugin().GetEngine()->ScanForDrives();
    const auto drive = thePlugin().drive(std::u16string_view(today_.destination));
    // The drive and the label are set the first time only. After a repeated search the set is
    // recorded anew.
    if (std::exchange(hasDrive_, true)) return recorder_.recordSetAnew(drive);
    CheckError(recorder_.useDrive(drive));
    recorder_.setLabel(plugin::GetTimeStamp(), plugin::GetShortDateString());
    return recorder_.recordSet(drive);
}

// Its end

void BackupRun::OnSaveToPathEnd(bool success) {
    // A failed save leaves the agreed disks unstored, so another disk does not become the backup's
    // own without copies on it.
    isWithoutFiles_ = !success;
    if (!success) return;
    noteAgreed();
    if (!host_.get(setting::kProfileMedia) || destination_.removableRoot.empty()) return;
    // The disk may be unplugged as soon as a pane says that the backup is complete.
    runAside(
        [files = DiscLaunchFiles(host_), root = destination_.removableRoot] { files.write(root); });
}

std::u16string BackupRun::remark() const {
    const bool isPartElsewhere = folders_.isUnfinishedElsewhere(job_, destination_.place);
    return isPartElsewhere ? host_.ownText(text::kOtherDiskUnfinished) : std::u16string();
}

// The outcome and the awaited folder are set before hooks_.told(), so whoever is told finds them
// up to date. A failure leaves the mark of an unfinished copy, which remark() can mention when a
// later run uses another disk.
plugin::Reports BackupRun::tell(const BackupNews::Page& page) {
    const auto* const failure = std::get_if<Failure>(&page);
    outcome_ = failure ? Outcome::failed : Outcome::made;
    if (hasCopies_ && !failure) folders_.noteUnfinished(job_, destination_.place, false);
    if (failure && failure->code == run_error::destinationLost) awaitDiskOf(today_.destination);
    return hooks_.told(page);
}

std::u16string BackupRun::ListCheckedCategoryNames() const {
    return joined(recorder_.foundCategories(), u", ");
}

}  // namespace tovan::ferrow
