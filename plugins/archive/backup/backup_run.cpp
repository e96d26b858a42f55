#include "plugins/archive/backup/backup_run.h"

#include "engine/interfaces/engine_values.h"
#include "engine/interfaces/task_errors.h"
#include "platform/base/path_text.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/system/shown_path.h"
#include "plugins/archive/backup/destination.h"
#include "plugins/archive/plugin.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/joined_text.h"
#include "plugins/framework/places.h"
#include "plugins/framework/time_stamps.h"

namespace tovan::ferrow {
namespace {

using plugin::Failure;

constexpr plugin::Setting<LONG> kLastRunTaskID{u"LastRunTaskID", kNoSchedule};
using setting::kRunUnderWay;

/// Of the folders at the top of the project.
std::vector<std::u16string> topFolderNames(DataDiscRecorder::Container& project) {
    using File = Quillet::IFileInfoQv;
    ComPtr<File> file;
    LONG search = 0;
    if (FAILED(project.FindFirstFile(u"\\", &file, &search))) return {};
    std::vector<std::u16string> names;
    do {
        if (valueOf(file, &File::get_Attributes) & FAT_Directory)
            names.push_back(valueOf(file, &File::get_Name).str());
    } while (SUCCEEDED(project.FindNextFile(search, &file)));
    project.FindClose(search);
    return names;
}

/// The engine would blame each file in turn. The top of a disk is often the administrator's, while
/// the backup's own folders on it are the user's.
bool takesFiles(const std::u16string& destination, const std::vector<std::u16string>& folders) {
    return plugin::CanWriteToFolder(destination) ||
           std::ranges::any_of(folders, [&](const std::u16string& name) {
               return plugin::CanWriteToFolder(joinPath(destination, name));
           });
}

}  // namespace

BackupRun::BackupRun(const plugin::TaskHost& host, std::function<void()> stateChanged)
    : host_(host),
      schedules_(host),
      folders_(host),
      recorder_(host, u"Ferrow.chm::/kt_ferrow_intro.html",
                {.SetRunState =
                     [this, stateChanged = std::move(stateChanged)](bool running) {
                         host_.set(TPBT_Running, running);
                         stateChanged();
                     },
                 .OnRunFinished = [this] { OnRunFinished(); },
                 .GetScanSourcePath = [this] { return job_.record.source; },
                 // start() goes on once the scan has returned.
                 .OnScanEnd = [] {},
                 .OnSaveToPathEnd = [this](bool success) { OnSaveToPathEnd(success); },
                 .OnFailure = [this](Failure& failure) { OnFailure(failure); },
                 .OnSuccess = [this](const auto* pane) { OnSuccess(pane); }}),
      disks_(host) {
    if (const std::u16string source = host.get(kRunUnderWay); !source.empty()) {
        if (const auto record = readBegunRun(); record && record->source == source)
            failed_ = Job{.id = kManualRun, .record = *record};
        unread_[kManualRun] = host.ownText(text::kInterrupted, shownPath(source));
        later_.post([this] { showUnread(); });
    }
    const std::u16string due = host.get(setting::kDueSchedules);
    for (const std::u16string_view id : split(due, u",")) RunDue(wcstol(id));
}

// Whose turn it is

void BackupRun::RunNow(BackupRecord record) {
    if (queue_.enter(kManualRun))
        later_.post([this, record] { start({.id = kManualRun, .record = record}, By::user); });
}

void BackupRun::RunScheduled(LONG id, By by) {
    if (id >= 0 && schedules_.GetScheduler() && queue_.enter(id))
        later_.post([=, this] { startSchedule(id, by); });
}

void BackupRun::RunDue(LONG id) {
    const auto schedule = schedules_.find(id);
    if (schedule && schedule->repeat.type == ST_EveryXXMinutes)
        RunScheduled(id, By::clock);
    else if (id != queue_.running())
        ask(id);
}

void BackupRun::startSchedule(LONG id, By by) {
    // It may have become due again before anybody was asked.
    std::erase(toAsk_, id);
    auto schedule = schedules_.find(id);
    schedule ? start(std::move(*schedule), by) : RunNextQueued();
}

void BackupRun::RunNextQueued() {
    while (const auto next = queue_.leave()) {
        // Between two unattended runs nobody is there to answer.
        if (isUnattended())
            return later_.post([this, id = *next] { startSchedule(id, By::clock); });
        ask(*next);
    }
    remindOfDue();
}

// Those that ask first

void BackupRun::noteDue(LONG id, bool isDue) const {
    const std::u16string own = format(u"%d", id);
    const std::u16string before = host_.get(setting::kDueSchedules);
    std::u16string due;
    for (const std::u16string_view other : split(before, u",")) {
        if (other != own) due.append(other).append(u",");
    }
    if (isDue) due += own + u',';
    if (due != before) host_.set(setting::kDueSchedules, due);
}

void BackupRun::ask(LONG id) {
    noteDue(id, true);
    if (!std::ranges::count(toAsk_, id)) toAsk_.push_back(id);
    remindOfDue();
}

void BackupRun::remindOfDue() {
    later_.post([this] { askAboutDue(); });
}

void BackupRun::askAboutDue() {
    if (toAsk_.empty() || isAsking_ || queue_.running() != kNoSchedule) return;
    const LONG id = toAsk_.front();
    if (const auto schedule = schedules_.find(id)) {
        const std::weak_ptr alive = alive_;
        isAsking_ = true;
        const int answer = host_.messageBox(
            host_.ownText(text::kAskRunSchedule, schedule->name), MB_YESNO | kEnterAgrees,
            {host_.ownText(text::kVerbBackUpNow), host_.ownText(text::kVerbSkip)});
        if (alive.expired()) return;
        isAsking_ = false;
        // Who closes the launcher gives no answer. It may stay open after all.
        if (answer == IDCANCEL) return host_.set(TPBT_FlashTask, true);
        answer == IDYES ? RunScheduled(id, By::user) : noteDue(id, false);
    } else {
        noteDue(id, false);
    }
    std::erase(toAsk_, id);
    remindOfDue();
}

// A run

template <class Question, class Next>
void BackupRun::goOnAfter(Question question, Next next) {
    disks_.ask(std::move(question), [this, next](const auto& answer) {
        const HRESULT result =
            answer ? resultOf([&] { return next(*answer); }) : run_error::declined;
        recorder_.ReportError(result, false);
    });
}

void BackupRun::start(Job job, By by) {
    job_ = std::move(job);
    by_ = by;
    hasFailed_ = false;
    if (!isUnattended()) achieved_.reset();
    host_.panes().hide();
    recorder_.BeginRun({.destination = job_.record.destination, .isUnattended = isUnattended()});
    noteUnfinished(true);
    goOnAfter([record = job_.record] { return areFoldersThere(record); },
              [this](bool) { return run(); });
}

HRESULT BackupRun::run() {
    if (DestinationInsideSource(job_.record)) return run_error::destinationInsideSource;
    if (!checkDestination()) return S_OK;
    if (!folders_.isConnected(job_.record.source)) return run_error::scanFailed;
    folders_.noteDisk(job_.record.source);
    CheckError(StartScan());
    if (recorder_.wasScanCancelled()) return run_error::declined;
    if (!recorder_.CheckScanResult(!isUnattended()))
        return isUnattended() ? task_error::nothingToWrite : run_error::declined;
    const std::vector<std::u16string> folders = topFolderNames(*recorder_.container());
    // The scan has taken its time, and a question about it may have taken more.
    goOnAfter([destination = job_.record.destination,
               folders] { return takesFiles(destination, folders); },
              [this, folders](bool isWritable) { return RecordBackup(folders, isWritable); });
    return S_OK;
}

/// The engine would make a missing folder, and so fill the system's disk in place of one that is
/// unplugged.
bool BackupRun::checkDestination() {
    const std::u16string& destination = job_.record.destination;
    if (destination.empty()) throw task_error::noDrive;
    if (plugin::IsOpticalDrive(destination)) return true;
    if (folders_.lacksRecorder(job_.id, destination)) {
        recorder_.ReportError(Failure{host_.ownText(text::kRecorderMissing), Failure::kMayRetry});
    } else if (isMachineRoot(destination)) {
        recorder_.ReportError(Failure{host_.ownText(text::kRootIsNoDestination)});
    } else if (!folders_.isConnected(destination)) {
        recorder_.ReportError(Failure{
            host_.ownText(text::kDestinationMissing, shownPath(destination)), Failure::kMayRetry});
    } else {
        folders_.noteDisk(destination);
    }
    return recorder_.isRunning();
}

HRESULT BackupRun::StartScan() {
    const BackupRecord& record = job_.record;
    if (!(record.types & ~kChangedSince)) return run_error::noFileTypes;
    CheckError(recorder_.scanFor(kindsOf(host_, record.types)));
    CheckError(recorder_.container()->RemoveAllFiles());
    const FILETIME since =
        record.types & kChangedSince ? SystemTimeToFileTime(record.changedSince).value_or(0) : 0;
    const HRESULT result =
        recorder_.ScanCategories(static_cast<LONG>(since), static_cast<LONG>(since >> 32), true);
    return FAILED(result) ? run_error::scanFailed : S_OK;
}

HRESULT BackupRun::RecordBackup(const std::vector<std::u16string>& folders, bool isWritable) {
    const std::u16string& destination = job_.record.destination;
    if (!checkDestination()) return S_OK;
    const auto drive = thePlugin().drive(std::u16string_view(destination));
    if (!recorder_.UsePathOrReport(
            destination, drive ? recorder_.driveDescription(drive) : shownPath(destination))) {
        return S_OK;
    }
    if (plugin::IsOpticalDrive(destination)) return RecordToDisc();
    return copyToFolder(folders, isWritable);
}

HRESULT BackupRun::copyToFolder(const std::vector<std::u16string>& folders, bool isWritable) {
    const std::u16string& destination = job_.record.destination;
    // Each file would be taken for its own, unchanged copy.
    for (const std::u16string& name : folders) {
        if (!landsInSource(job_.record, name)) continue;
        recorder_.ReportError(
            Failure{host_.ownText(text::kCopyIntoSource, shownPath(joinPath(destination, name)))});
        return S_OK;
    }
    if (!isWritable) return task_error::targetInTheWay;
    recorder_.task().put_SyncJob(true);
    return recorder_.task().SaveToPath(destination);
}

HRESULT BackupRun::RecordToDisc() {
    // This engine is not told when a drive is plugged in.
    thePlugin().GetEngine()->ScanForDrives();
    const auto drive = thePlugin().drive(std::u16string_view(job_.record.destination));
    CheckError(recorder_.useDrive(drive));
    recorder_.setLabel(plugin::GetTimeStamp(), plugin::GetShortDateString());
    return recorder_.recordSet(drive);
}

// Its end

void BackupRun::OnSaveToPathEnd(bool success) const {
    WriteLastRun();
    if (!success || !host_.get(setting::kProfileMedia)) return;
    const std::u16string root = removableRoot(job_.record.destination);
    if (!root.empty()) WriteDiscLaunchFiles(host_, root);
}

void BackupRun::OnSuccess(const plugin::Completion* pane) {
    WriteLastRun();
    noteUnfinished(false);
    unread_.erase(job_.id);
    // When it comes back, the disc labeler knows only of a later backup.
    if (pane) achieved_ = {pane->text, pane->buttons & ~CFT_ShowDiscLabeler};
}

void BackupRun::OnFailure(Failure& failure) {
    // A schedule that has failed can be asked about again. One by hand is known only here.
    const bool keepsManual =
        job_.id != kManualRun && unread_.contains(kManualRun) && failedByHand().has_value();
    if (!keepsManual) failed_ = job_;
    hasFailed_ = true;
    unread_[job_.id] = job_.id == kManualRun
                           ? failure.text
                           : host_.ownText(text::kOfSchedule, job_.name, failure.text);
    failure.text = unreadText();
    if (job_.id != kManualRun) host_.set(TPBT_FlashTask, true);
}

void BackupRun::OnRunFinished() {
    // A schedule that has failed stays due until somebody has read that.
    if (!hasFailed_ || job_.id == kManualRun) noteUnfinished(false);
    if (!hasFailed_) showUnread();
    RunNextQueued();
}

void BackupRun::noteUnfinished(bool isUnfinished) const {
    if (job_.id != kManualRun) return noteDue(job_.id, isUnfinished);
    if (isUnfinished) writeBegunRun(job_.record);
    host_.set(kRunUnderWay, isUnfinished ? job_.record.source : u"");
}

void BackupRun::WriteLastRun() const {
    host_.set(kLastRunTaskID, job_.id);
    if (job_.id == kManualRun && host_.get(setting::kRememberSelections)) writeLastRun(job_.record);
}

void BackupRun::done() {
    achieved_.reset();
    if (recorder_.isRunning()) return;
    host_.panes().hide();
    showUnread();
}

// Failures

std::u16string BackupRun::unreadText() const {
    std::vector<std::u16string> texts;
    for (const auto& [id, text] : unread_) texts.push_back(text);
    return plugin::joined(texts, u"\n\n");
}

void BackupRun::showUnread() const {
    if (recorder_.isRunning() || host_.panes().showsComplete()) return;
    if (unread_.empty()) {
        if (achieved_) host_.panes().showComplete(*achieved_);
        return;
    }
    const bool mayRetry = failed_ && unread_.contains(failed_->id);
    host_.panes().showError({unreadText(), mayRetry ? Failure::kMayRetry : EFT_ShowCancel});
}

void BackupRun::dismissError() {
    for (const auto& [id, text] : std::exchange(unread_, {})) noteDue(id, false);
    host_.set(TPBT_FlashTask, false);
    if (recorder_.isRunning()) return;
    host_.panes().hide();
    host_.set(kRunUnderWay, u"");
    showUnread();
}

void BackupRun::retry() {
    achieved_.reset();
    const auto unread = unread_;
    dismissError();
    if (!failed_) return;
    failed_->id == kManualRun ? RunNow(failed_->record) : RunScheduled(failed_->id, By::user);
    // The pane has told of them all.
    for (const auto& [id, text] : unread) {
        if (id != kManualRun && id != failed_->id) RunDue(id);
    }
}

std::optional<BackupRecord> BackupRun::failedByHand() const {
    if (!failed_ || failed_->id != kManualRun) return {};
    return failed_->record;
}

LONG BackupRun::lastRunId() const {
    return host_.get(kLastRunTaskID);
}

std::u16string BackupRun::ListCheckedCategoryNames() const {
    return plugin::joined(recorder_.foundCategories(), u", ");
}

}  // namespace tovan::ferrow
