/*
 * Connects the backup page with the launcher: the form, the schedule panel, the desk that runs
 * backups and the notes on folders and disks. given_ is the backup that the form was last filled
 * from or saved as, and comparing the form with it tells whether something has changed. A click on
 * Go passes through a timer to OnGo(), which settles with the user what to make, saves it if need
 * be and hands it to the desk. form_ and desk_ exist from OnLoadTask() to OnUnloadTask(), so calls
 * that may come outside that time check for them first.
 */
#include "plugins/archive/backup/archive_task.h"

#include "engine/interfaces/engine_values.h"
#include "launcher/hubapi/interfaces/drive_box_messages.h"
#include "platform/base/text.h"
#include "platform/controls/button.h"
#include "platform/controls/date_picker.h"
#include "platform/dialogs/message_box_buttons.h"
#include "platform/system/paths.h"
#include "platform/system/shown_path.h"
#include "platform/window/input.h"
#include "plugins/archive/backup/schedules/schedule_naming.h"
#include "plugins/archive/backup/schedules/schedule_panel.h"
#include "plugins/archive/commands.h"
#include "plugins/archive/plugin.h"
#include "plugins/archive/settings.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/places.h"
#include "plugins/framework/plugin_app.h"
#include "plugins/framework/simulated_recorder.h"

namespace tovan::ferrow {
namespace {

/// Takes Go and its questions out of the launcher's call.
constexpr WPARAM kGoTimer = 2;
// Each timer is used for a single shot: OnTimer() kills it before it acts. A wait of 0 merely puts
// the work off until the current message is done.
constexpr WPARAM kFitTimer = 3;
constexpr WPARAM kFoldersTimer = 4;
constexpr WPARAM kWorkTimer = 5;
constexpr UINT kLookAgain = 1000;

/// Of a drive that has been unplugged only a letter is left, which would pass for a folder.
BackupRecord withDestination(BackupRecord record) {
    // An empty host path means that there is no such place now, so the default destination steps
    // in. Optical drives are left out of that test and keep their record as it is.
    if (!plugin::IsOpticalDrive(record.destination) && toHostPath(record.destination).empty())
        record.destination = BackupForm::defaults().destination;
    return record;
}

}  // namespace

ArchiveTask::ArchiveTask()
    : PluginTask(kClassId),
      host_(plugin::thisPlugin().host(), taskWindowName()),
      schedules_(host_),
      folders_(host_),
      lastSelection_(host_, schedules_) {}

// From the launcher

void ArchiveTask::OnLoadTask() {
    // The desk comes before the form, so its first callback may run while there is no form;
    // showRuns() checks for that. restoreSelection() below needs both.
    desk_.emplace(
        host_, [this] { showRuns(); }, [this](const BackupSchedule& made) { OnMade(made); });
    form_.emplace(
        host_, [this] { SetTimer(hwnd(), kFoldersTimer, kLookAgain); },
        [this](const BackupRecord& record, const ChosenPlaces& chosen) {
            // The id of given_ goes along, so that the folders are looked up with the disks noted
            // for that schedule and not by their paths alone.
            return folders_.today({.id = given_.id, .record = record, .chosen = chosen});
        },
        [this] { return goChoices().action(); });
    host_.set(TPLT_BitbudgetStyle, BBST_DataNoAppend);
    host_.set(TPLT_DestSelStyle, DSST_Optical | DSST_Browse | DSST_RecordOnly);
    host_.set(TPBT_EnableSaveMenu, false);
    host_.applyProductSettings();
    restoreSelection();
    SetTimer(hwnd(), kFitTimer, 0);
}

void ArchiveTask::showRuns() {
    if (!form_) return;
    form_->showStatus();
    form_->lookAtFolders();
    showWork();
}

void ArchiveTask::showWork() {
    if (!form_ || !desk_) return;
    const std::vector<BackupAtWork> all = desk_->atWork();
    // The panel gets the address of a local vector, so it must copy what it wants to keep. An
    // empty list is sent too, which lets it clear what it showed before.
    form_->tellPanel(SchedMsgRefresh, reinterpret_cast<LPARAM>(&all));
    // Sets itself again only while something is at work. The last, empty look ends the round, and
    // showRuns() begins it anew.
    if (!all.empty()) SetTimer(hwnd(), kWorkTimer, kLookAgain);
}

/// Who has the backup loses nothing with its choices. Those of a schedule are still to be saved.
void ArchiveTask::OnMade(const BackupSchedule& byHand) {
    // With given_ replaced, isChanged() compares the form with what has just been made. A stored
    // schedule is left alone, because its changes would otherwise look saved.
    if (!schedules_.find(given_.id))
        given_ = {.record = byHand.record, .terms = byHand.terms, .chosen = byHand.chosen};
}

void ArchiveTask::OnUnloadTask() {
    // OnGo() uses form_ without a check, so its timer must not fire once the form is gone. Then
    // the desk goes before the form, which its callbacks write to.
    for (const WPARAM timer : {kGoTimer, kFoldersTimer, kWorkTimer}) KillTimer(hwnd(), timer);
    desk_.reset();
    form_.reset();
}

void ArchiveTask::OnActivate() {
    host_.set(TPBT_FlashTask, false);
    if (desk_) desk_->setInSight(true);
    // The launcher fills its box only after this.
    SetTimer(hwnd(), kFoldersTimer, 0);
}

void ArchiveTask::OnDeactivate() {
    if (desk_) desk_->setInSight(false);
}

void ArchiveTask::OnOptionsClosed(bool saved) {
    if (!form_ || !saved) return;
    form_->followOptions();
    form_->fit();
}

void ArchiveTask::OnUIChange(UIChangeNotifyType type) {
    if (type == UICNT_DestSelChanged) OnDestinationChanged(host_.get(TPST_CurrentPath));
}

HRESULT ArchiveTask::NotifyPreMoveMedia(std::u16string_view, VARIANT_BOOL,
                                        VARIANT_BOOL* allowMove) {
    *allowMove = true;
    return S_OK;
}

HRESULT ArchiveTask::NotifyPostMoveMedia(std::u16string_view, VARIANT_BOOL) {
    // A tray that moves chooses no destination.
    return S_OK;
}

void ArchiveTask::OnDestinationChanged(std::u16string_view path) {
    if (!form_) return;
    // This entry of the box stands for browsing and is no destination, so nothing may be looked up
    // for it.
    if (equalIgnoringCase(path, drive_box::kBrowsePath)) return form_->browseDestination();
    form_->lookAtFolders();
    form_->showStatus();
    // Called for its message alone; the answer does not matter here.
    suitsDestination();
}

void ArchiveTask::OnDriveUseChanged() {
    if (!form_) return;
    form_->showStatus();
    form_->lookAtFolders();
}

// The result is set to 0 before the check, so the launcher gets a defined answer even while no
// page is loaded. CT_New is the one command that changes it, to 1.
HRESULT ArchiveTask::ExecCmd(CmdType command, const VARIANT& data, LONG* result) {
    *result = 0;
    if (!desk_ || !form_) return S_OK;
    plugin::guardedCall([&] { execute(command, data, result); });
    return S_OK;
}

void ArchiveTask::execute(CmdType command, const VARIANT& data, LONG* result) {
    switch (command) {
        case CT_Go:
            SetTimer(hwnd(), kGoTimer, 1);
            break;
        case CT_Scheduled_Task:
            // A command without a number in its data is ignored.
            if (const auto id = data.get<LONG>()) desk_->RunDue(*id);
            break;
        case CT_Complete_Done:
            desk_->closePage();
            break;
        case CT_Error_Cancel:
            // closePage() tells which backup the closed page was about, if it has one to tell, and
            // that one is offered for changes.
            if (const auto failed = desk_->closePage()) offerToChange(*failed);
            break;
        case CT_Complete_DiscLabel:
            if (const BackupRun* const run = desk_->shownRun())
                run->recorder().LaunchDiscLabeler(true, run->ListCheckedCategoryNames());
            break;
        case CT_Error_Retry:
            return desk_->retry();
        case CT_New:
            *result = 1;
            return ResetToDefaults();
        case CT_Help:
            // A question of the run may have a page of its own.
            if (const BackupRun* const run = desk_->shownRun()) return run->recorder().launchHelp();
            host_.functions().LaunchHelp(kBackupHelp);
            break;
        case CT_Explain:
            if (const BackupRun* const run = desk_->shownRun()) run->recorder().explain(data);
            break;
        case CT_Tutorial:
            host_.functions().LaunchTutorial(u"Archive.htm");
            break;
        case CT_SetInitialFocus:
            SetFocus(host_.control(u"archiveTask.browse.button"));
            break;
        default:
            break;
    }
}

// From the window

const MessageMap& ArchiveTask::messages() const {
    // The entries point to members and hold no object, so one map, built at the first call, serves
    // every task.
    static const MessageMap map{
        on<WM_SIZE>(&ArchiveTask::OnSize),
        on<WM_TIMER>(&ArchiveTask::OnTimer),
        onCommand(command::kNewProject, &ArchiveTask::OnNewProject),
        onCommand(command::kSave, &ArchiveTask::OnSave),
        onCommand(command::kBrowseSource, &ArchiveTask::OnBrowseSource),
        onCommand(command::kShowReport, &ArchiveTask::OnShowReport),
        onCommand(command::kExpandSchedules, &ArchiveTask::OnOpenSchedules),
        onCommand(command::kAllFiles, BN_CLICKED, &ArchiveTask::OnFileChoice),
        onCommand(command::kSomeFiles, BN_CLICKED, &ArchiveTask::OnFileChoice),
        onCommand(command::kOnlyChanged, BN_CLICKED, &ArchiveTask::OnDateChange),
        onNotify(DTN_DATETIMECHANGE, &ArchiveTask::OnDateChange),
        onNotify(LVN_CLICK, &ArchiveTask::OnFileTypeClick),
        onNotify(LVN_ITEMCHANGED, &ArchiveTask::OnFileTypeChange),
    };
    return map;
}

Answer ArchiveTask::OnSize() {
    // The launcher moves the controls only after this.
    SetTimer(hwnd(), kFitTimer, 0);
    return passOn();
}

void ArchiveTask::OnTimer(WPARAM timer) {
    // A window timer repeats until it is killed. Killing it first keeps Go from firing again while
    // its questions are open, and lets showWork() set its own timer anew: killed afterwards, that
    // new one would be lost.
    KillTimer(hwnd(), timer);
    if (timer == kFitTimer) UpdateSize();
    if (timer == kFoldersTimer && form_) form_->lookAtFolders();
    if (timer == kWorkTimer) showWork();
    if (timer == kGoTimer) OnGo();
}

void ArchiveTask::OnNewProject() {
    // The mark tells the launcher about unsaved choices while it handles the command, and is
    // cleared right after it.
    host_.set(TPBT_Modified, isChanged());
    host_.ui().SendTaskCmd(TCT_New);
    host_.set(TPBT_Modified, false);
}

void ArchiveTask::OnFileChoice(int id) {
    // Both buttons end up here, so the id decides: kAllFiles gives true, kSomeFiles false.
    form_->takeAllFiles(id == command::kAllFiles);
}

void ArchiveTask::OnDateChange() {
    if (form_) form_->showStatus();
}

void ArchiveTask::OnFileTypeClick(const NMLISTVIEW& click) {
    if (form_) form_->clickKind(click.at);
}

void ArchiveTask::OnFileTypeChange(const NMLISTVIEW& change) {
    if (form_) form_->followKinds(change);
}

/// Its page may have said what to change. But whatever else their user has chosen here is what they
/// mean to back up next, touched or not.
void ArchiveTask::offerToChange(LONG failed) {
    const auto schedule = schedules_.find(failed);
    if (!schedule || failed == given_.id) return;
    // Choices can matter without being changes: after a run by hand, given_ equals the form, and
    // isChanged() is false although the form is far from the defaults.
    const bool hasChoices = isChanged() || !given_.record.isLike(BackupForm::defaults());
    // Asks only if something would be lost: not when the form is at its defaults, nor when the
    // failed schedule shows the same choices anyway. The wording depends on whether there are
    // unsaved changes.
    const bool isAgreed =
        !hasChoices || keepsChoices(*schedule) ||
        host_.messageBox(
            host_.ownText(isChanged() ? text::kAskDiscardForFailed : text::kAskOpenFailed,
                          schedule->name),
            MB_YESNO, {host_.ownText(text::kVerbOpen), host_.ownText(text::kVerbNotNow)}) == IDYES;
    if (isAgreed) form_->tellPanel(SchedMsgSelect, failed);
}

void ArchiveTask::OnSave() {
    if (canBegin()) SaveSchedule();
}

void ArchiveTask::OnShowReport() {
    if (desk_) desk_->showReport(given_.id);
}

// From the schedule panel

HRESULT ArchiveTask::UpdateScheduledTask(LONG id) {
    return resultOf([&] {
        // The id may belong to a schedule that is gone. The form then goes back to the defaults
        // and the caller gets E_FAIL.
        const auto schedule = schedules_.find(id);
        if (!schedule) {
            ResetToDefaults();
            return E_FAIL;
        }
        // By its disks, the form finds its folders.
        given_ = *schedule;
        form_.value().ApplyRecord(schedule->record, schedule->repeat, {},
                                  schedule->terms.ownKind());
        // Notes that the folders shown are those on the disks of given_. byHand() uses this up
        // when it hands the disks on to a run.
        isOnDisksOfGiven_ = true;
        return S_OK;
    });
}

HRESULT ArchiveTask::UpdateSize() {
    return resultOf([&] {
        if (!form_) return;
        form_->fit();
        // What is chosen in the panel counts only while that is open.
        form_->showStatus();
    });
}

HRESULT ArchiveTask::FollowRepeat() {
    return resultOf([&] {
        if (!form_) return;
        form_->showStatus();
        suitsDestination();
    });
}

HRESULT ArchiveTask::InvalidateCurrentTask() {
    return resultOf([&] {
        if (!form_ || !desk_) return;
        // What it has left in the form is still on its disks.
        const BackupSchedule deleted = shownBackup();
        lastSelection_.OnScheduleDeleted(deleted.id);
        given_.id = kNoSchedule;
        given_.repeat = {};
        folders_.takeOverDisks(deleted, shownBackup());
        desk_->forgetDeleted();
    });
}

HRESULT ArchiveTask::IsCurrentTaskChanged(VARIANT_BOOL* changed) {
    return resultOf([&] { *changed = isChanged(); });
}

HRESULT ArchiveTask::LosesChoices(LONG opened, VARIANT_BOOL* loses) {
    return resultOf([&] {
        // An id that is not found keeps nothing, so changes then count as lost.
        const auto schedule = schedules_.find(opened);
        *loses = isChanged() && !(schedule && keepsChoices(*schedule));
    });
}

HRESULT ArchiveTask::IsOpticalDestination(VARIANT_BOOL* optical) {
    return resultOf([&] { *optical = plugin::IsOpticalDrive(host_.get(TPST_CurrentPath)); });
}

// The selection

Selection ArchiveTask::selection() const {
    // An untouched schedule is noted by its id alone and will be read afresh. With anything
    // changed, or with no schedule at all, the choices themselves go along.
    if (isStored()) return {.schedule = given_.id};
    return {.schedule = given_.id, .choices = {{form_->BuildRecord(), form_->chosen()}}};
}

void ArchiveTask::restoreSelection() {
    const Selection last = lastSelection_.read();
    const auto& interrupted = desk_->interrupted();
    if (!interrupted) return show(last, nullptr);
    // The launcher has told its user of that, and here they begin it again.
    const bool isLast = last.makes(*interrupted, schedules_);
    const Selection own{.choices = {{interrupted->record, interrupted->chosen}}};
    show(isLast ? last : own, interrupted->terms.ownKind());
}

void ArchiveTask::show(const Selection& selection, const FileKind* ownKind) {
    const auto& choices = selection.choices;
    // Negative ids are not looked for in the panel. Any answer but S_OK means that the schedule
    // cannot be shown.
    const bool isOfSchedule =
        selection.schedule >= 0 && form_->tellPanel(SchedMsgSelect, selection.schedule) == S_OK;
    // Without choices of its own, a schedule is complete once the panel has selected it. If that
    // failed, only the defaults are left.
    if (!choices) return isOfSchedule ? void() : ResetToDefaults();
    if (!isOfSchedule) return showUnscheduled(choices->record, choices->places, ownKind);
    // Lays the choices over the schedule and leaves given_ as it is, so that isChanged() goes on
    // reporting them as unsaved.
    form_->ApplyRecord(withDestination(choices->record), {}, choices->places,
                       ownKind ? ownKind : given_.terms.ownKind());
}

void ArchiveTask::ResetToDefaults() {
    const BackupRecord defaults = BackupForm::defaults();
    showUnscheduled(defaults,
                    {placeOfChoice(defaults.source), placeOfChoice(defaults.destination)});
}

// Shows choices that belong to no schedule. ownKind must not point into given_, which is emptied
// before the form reads it.
void ArchiveTask::showUnscheduled(BackupRecord record, const ChosenPlaces& places,
                                  const FileKind* ownKind) {
    record = withDestination(std::move(record));
    given_ = {};
    form_.value().tellPanel(SchedMsgReset);
    form_->ApplyRecord(record, {}, places, ownKind);
    // Read back from the form after ApplyRecord(), so that given_ matches what is shown and
    // isChanged() starts out false.
    given_ = {.record = record, .terms = form_->terms(), .chosen = form_->chosen()};
}

bool ArchiveTask::isChanged() const {
    return !showsLike(given_) || form_->repeat() != given_.repeat;
}

// Equal paths are not enough: each side is resolved by today() with its own id, so the same letter
// may turn out to be another disk. File types of the user's own count only if the form has them;
// then the other side needs the same extensions.
bool ArchiveTask::showsLike(const BackupSchedule& backup) const {
    const BackupRecord shown = form_.value().BuildRecord();
    const BackupTerms terms = form_->terms();
    const FileKind* const own = terms.ownKind();
    const FileKind* const itsOwn = backup.terms.ownKind();
    const BackupRecord now = folders_.today(shownBackup()), its = folders_.today(backup);
    const bool isOnSameDisks = now.source == its.source && now.destination == its.destination;
    return shown.isLike(backup.record) && isOnSameDisks &&
           (!own || (itsOwn && own->extensions == itsOwn->extensions));
}

// Adds the date to the comparison. isChanged() goes by showsLike() and does not add it, whereas
// isStored() and keepsChoices() do.
bool ArchiveTask::showsSame(const BackupSchedule& backup) const {
    return showsLike(backup) && backup.record.changedSince == form_->BuildRecord().changedSince;
}

bool ArchiveTask::isStored() const {
    // Compares with the stored schedule and not with given_. The repeat is left out, which is why
    // goChoices() passes it on separately.
    const auto stored = schedules_.find(given_.id);
    return stored && showsSame(*stored);
}

// Tells whether opening a schedule would leave everything as chosen. With no schedule shown, the
// repeat must be untouched or equal to that of the opened one: weekly chosen and a weekly one
// opened keeps it, a daily one opened does not.
bool ArchiveTask::keepsChoices(const BackupSchedule& opened) const {
    if (!showsSame(opened)) return false;
    // What was changed in another schedule is meant for that one.
    if (given_.id != kNoSchedule) return !isChanged();
    const Repeat chosen = form_->repeat();
    return chosen == given_.repeat || chosen == opened.repeat;
}

// A backup. What its user has to decide is asked at the click, and only then its disks.

bool ArchiveTask::canBegin() const {
    return !host_.get(TPBT_Running) && !form_->asksForMore();
}

void ArchiveTask::OnGo() {
    if (!canBegin()) return;
    // Has to be read before chooseBackup(): saving replaces given_, and after that the action
    // would no longer be saveChanges.
    const bool hasChanges = goChoices().action() == GoAction::saveChanges;
    const auto backup = chooseBackup();
    if (!backup) return;
    // What is meant for this run alone goes with it: whatever stayed here would be saved with the
    // next change to the schedule.
    const bool isOnlyOnce = hasChanges && backup->id == kManualRun;
    // The backup already holds its own copy of the changes, so the form can go back to the stored
    // schedule. This must come before the selection is noted, or the changes would be noted with
    // it.
    if (isOnlyOnce) UpdateScheduledTask(given_.id);
    // Only for what its user has begun here. What runs by itself has choices of its own.
    lastSelection_.note(selection());
    // A run by hand takes the whole backup along because it is stored nowhere. A scheduled one
    // goes by its id.
    backup->id == kManualRun ? desk_->RunNow(*backup) : desk_->RunScheduled(backup->id);
}

GoChoices ArchiveTask::goChoices() const {
    const auto shown = schedules_.find(given_.id);
    // No value here means that no stored schedule is shown, which is also the case if it has been
    // deleted.
    return {.saved = shown ? std::optional(shown->repeat) : std::nullopt,
            .chosen = form_->repeat(),
            .isPanelOpen = form_->tellPanel(SchedMsgIsOpen) != 0,
            .isOtherBackup = !isStored(),
            .isForDisc = plugin::IsOpticalDrive(host_.get(TPST_CurrentPath))};
}

// Empty means that nothing is to run: the user has cancelled, something stood in the way and was
// reported, or the schedule is gone.
std::optional<BackupSchedule> ArchiveTask::chooseBackup() {
    switch (goChoices().action()) {
        case GoAction::makeOnce:
            return byHand();
        case GoAction::makeSchedule:
            return schedules_.find(given_.id);
        case GoAction::saveChanges:
            return askWhatToMake(schedules_.find(given_.id).value());
        case GoAction::saveSchedule:
            return SaveSchedule() ? std::optional(given_) : std::nullopt;
        case GoAction::needFolder:
            suitsDestination();
            return {};
    }
    return {};
}

std::optional<BackupSchedule> ArchiveTask::askWhatToMake(const BackupSchedule& shown) {
    // In haste nobody changes what is backed up from now on.
    const int answer = host_.messageBox(
        askToSaveChanges(shown), MB_YESNOCANCEL | MB_DEFBUTTON2,
        {host_.ownText(text::kVerbSaveChanges), host_.ownText(text::kVerbOnlyOnce)});
    // No is the button for this once, and MB_DEFBUTTON2 puts Enter on it. Cancelling and a save
    // that fails both end without a run.
    if (answer == IDNO) return byHand();
    return answer == IDYES && saveChanges(shown) ? std::optional(given_) : std::nullopt;
}

std::u16string ArchiveTask::askToSaveChanges(const BackupSchedule& shown) const {
    // Both sides are resolved to where their folders are today, so that the user compares real
    // places.
    const BackupRecord chosen = folders_.today(shownBackup()), saved = folders_.today(shown);
    std::u16string changes;
    const auto add = [&](int change, const std::u16string& now, const std::u16string& before) {
        if (now == before) return;
        // The first change is set off by a blank line, the later ones follow line by line: with
        // another source and another repeat, the text gets two breaks, the source, one break and
        // the repeat.
        changes += changes.empty() ? u"\n\n" : u"\n";
        changes += host_.ownText(change, now, before);
    };
    const auto addFolder = [&](int change, const auto& now, const auto& before) {
        // With an optical drive on either side the change is not listed, though the question is
        // still asked.
        if (!plugin::IsOpticalDrive(now) && !plugin::IsOpticalDrive(before))
            add(change, shownPath(now), shownPath(before));
    };
    addFolder(text::kOtherSource, chosen.source, saved.source);
    addFolder(text::kOtherDestination, chosen.destination, saved.destination);
    if (const Repeat repeat = goChoices().repeat(); repeat != shown.repeat) {
        // Dated now, because a schedule runs at the time of day it was saved; the text thus names
        // the time that saving would give it.
        const BackupSchedule next{.repeat = repeat, .record = {.savedAt = GetLocalTime()}};
        add(text::kOtherRepeat, describeRepeat(host_, next), describeRepeat(host_, shown));
    }
    return host_.ownText(text::kAskSaveChanges, shown.name) + changes;
}

std::optional<BackupSchedule> ArchiveTask::byHand() {
    // The run carries the name and id of the schedule only if it is made just as saved. With other
    // choices it is a backup without a name.
    const auto stored = goChoices().isAsSaved() ? schedules_.find(given_.id) : std::nullopt;
    BackupSchedule backup{.id = kManualRun,
                          .name = stored ? stored->name : u"",
                          .record = form_->BuildRecord(),
                          .terms = termsShown(),
                          .savedAs = stored ? stored->id : kNoSchedule,
                          .chosen = form_->chosen()};
    if (!canBeStored(backup.record)) return {};
    // The disks are handed over once; the flag stays down until a schedule is loaded or saved
    // again. This comes after the check of the paths, so a refused run does not use it up.
    if (std::exchange(isOnDisksOfGiven_, false)) folders_.takeOverDisks(shownBackup(), backup);
    return backup;
}

BackupTerms ArchiveTask::termsShown() const {
    BackupTerms terms = form_->terms();
    if (const auto shown = schedules_.find(given_.id)) terms.stayLike(shown->terms);
    return terms;
}

// A schedule. It is saved at the click, whatever its disks take: what they don't tell in a moment,
// its runs find out.

BackupSchedule ArchiveTask::shownBackup() const {
    // The id of given_ with the folders now in the form, even if these have been changed since.
    // Under that id, folders_ looks for the disks.
    return {.id = given_.id, .record = form_->BuildRecord(), .chosen = form_->chosen()};
}

// Does all that can refuse a schedule before its user is asked for a name or a change:
// destination, length of paths, state of the folders and the scheduler. Name and id are left to
// the callers.
std::optional<ArchiveTask::Draft> ArchiveTask::draftSchedule() const {
    BackupSchedule schedule{.repeat = goChoices().repeat(),
                            .record = form_->BuildRecord(),
                            .terms = termsShown(),
                            .chosen = form_->chosen()};
    if (!suitsDestination() || !canBeStored(schedule.record)) return {};
    const BackupSchedule shown = shownBackup();
    BackupRecord today = folders_.today(shown);
    auto found = UsedFolders::Question(host_, shown, today).askAwake();
    if (!canWork(found) || !schedules_.GetScheduler()) return {};
    return Draft{std::move(schedule), std::move(today), std::move(found)};
}

bool ArchiveTask::SaveSchedule() {
    auto draft = draftSchedule();
    if (!draft) return false;
    BackupSchedule& schedule = draft->schedule;
    const auto shown = schedules_.find(given_.id);
    // Only a suggestion for the question that follows, which may change the name and the id in
    // place.
    if (shown) schedule.name = shown->name;
    if (!askForScheduleName(host_, schedules_, schedule)) return false;
    // A new name for an unchanged record may mean a rename or a copy. Yes takes over the id, so
    // the stored one is replaced; keeping both leaves kNoSchedule, and a new one is added.
    if (shown && schedule.id == kNoSchedule && schedule.record.isLike(shown->record)) {
        const int answer = host_.messageBox(
            host_.ownText(text::kAskRename, shown->name, schedule.name), MB_YESNO | kEnterAgrees,
            {host_.ownText(text::kVerbRename), host_.ownText(text::kVerbKeepBoth)});
        if (answer == IDCANCEL) return false;
        if (answer == IDYES) schedule.id = shown->id;
    }
    return store(std::move(*draft));
}

bool ArchiveTask::saveChanges(const BackupSchedule& shown) {
    auto draft = draftSchedule();
    if (!draft) return false;
    // With id and name taken from the one shown, store() replaces it and no name is asked for.
    draft->schedule.id = shown.id;
    draft->schedule.name = shown.name;
    return store(std::move(*draft));
}

// Asks everything first, then stores, and changes the notes and given_ only once that has worked.
// A refusal on the way thus leaves the page and the stored schedule as they were.
bool ArchiveTask::store(Draft draft) {
    auto& [schedule, today, found] = draft;
    const auto before = schedules_.find(schedule.id);
    if (before && !chooseOptions(schedule, *before)) return false;
    schedule.terms.useFoldersOf(found.kinds);
    found.expectOn(folders_.endsOf(schedule));
    // An empty answer means that nothing stands against the disk. Sharing it with others is asked
    // about only then.
    const bool isAgreed = folders_.askForOwnDisk(today, found).empty() &&
                          folders_.confirmSharing(schedule, today.destination, found);
    if (!isAgreed) return false;
    // Its time of day is when it was saved, unless only other things have changed since.
    schedule.record.savedAt =
        before && before->repeat == schedule.repeat ? before->record.savedAt : GetLocalTime();
    if (FAILED(schedules_.StoreSchedule(schedule))) {
        host_.messageBox(host_.ownText(text::kScheduleNotStored), MB_ICONWARNING);
        return false;
    }
    // Clears what may still be noted under this id. It has to come before the two calls below,
    // whose notes it would wipe out.
    if (!before) folders_.forgetDisks(schedule.id);
    // They may sleep, and tell nothing now.
    if (schedule.id != given_.id) folders_.takeOverDisks(shownBackup(), schedule);
    folders_.noteDisks(schedule, found);
    folders_.noteSharing(found);
    schedule.chosen = {};
    lastSelection_.OnScheduleSaved(schedule.id);
    // Must be set before the panel is told, since the message carries its id and the panel may ask
    // about the current task.
    given_ = schedule;
    isOnDisksOfGiven_ = true;
    form_->handOverFolders();
    form_->tellPanel(before ? SchedMsgUpdated : SchedMsgAdded, given_.id);
    return true;
}

bool ArchiveTask::chooseOptions(BackupSchedule& schedule, const BackupSchedule& before) const {
    BackupTerms& terms = schedule.terms;
    // Starts from the terms saved before, so that changed options of the program do not slip into
    // the schedule without a question.
    terms.stayLike(before.terms);
    const BackupTerms today = BackupTerms::now(host_, schedule.record.types);
    std::u16string changes;
    if (terms.layout != today.layout) changes += u'\n' + host_.ownText(text::kOtherLayout);
    // Verifying is mentioned for optical destinations only. If it is all that differs and the
    // destination is a folder, no question comes up.
    if (terms.verifies != today.verifies && plugin::IsOpticalDrive(schedule.record.destination))
        changes += u'\n' + host_.ownText(today.verifies ? text::kWillVerify : text::kWontVerify);
    if (changes.empty()) return true;
    // In haste nobody begins a second copy.
    const int answer = host_.messageBox(
        host_.ownText(text::kAskFollowOptions, before.name) + u'\n' + changes,
        MB_YESNOCANCEL | MB_DEFBUTTON2,
        {host_.ownText(text::kVerbFollowOptions), host_.ownText(text::kVerbKeepOptions)});
    // Yes takes today's options, No keeps the saved ones and still saves the schedule. Cancel
    // alone stops the saving.
    if (answer == IDYES) {
        terms.layout = today.layout;
        terms.verifies = today.verifies;
    }
    return answer != IDCANCEL;
}

bool ArchiveTask::canBeStored(const BackupRecord& record) const {
    // Stops at the first path that does not fit, so there is one message even if both are too
    // long.
    for (const std::u16string& path : {record.source, record.destination}) {
        if (BackupRecord::holds(path)) continue;
        host_.messageBox(host_.ownText(text::kPathTooLong, shownPath(path)), MB_ICONWARNING);
        return false;
    }
    return true;
}

bool ArchiveTask::canWork(const BackupFolders& ends) const {
    // The objection is the number of a text, and 0 stands for none.
    const int objection = ends.objection();
    if (objection) host_.messageBox(host_.ownText(objection), MB_ICONWARNING);
    return !objection;
}

// Reports the problem itself, so a caller that gets false has nothing more to say. Some callers
// want just the message and ignore the answer.
bool ArchiveTask::suitsDestination() const {
    if (goChoices().action() != GoAction::needFolder) return true;
    const auto drive = thePlugin().drive(std::u16string_view(host_.get(TPST_CurrentPath)));
    host_.messageBox(plugin::aboutDiscIn(host_, drive.get()).ownText(text::kMinutesNeedFolder),
                     MB_ICONWARNING);
    return false;
}

}  // namespace tovan::ferrow
