/*
 * Runs the pane that lists the stored backup schedules and sets how often the backup in the form
 * repeats. The schedules are read anew through schedules_ whenever the list is filled, and each
 * row carries its schedule's id, by which selection, deletion and progress find it again. current_
 * is the schedule that the task shows; the highlighted row may differ from it until
 * followSelection has opened the new one or put the highlight back. Questions about the form, such
 * as whether it has unsaved changes, go to task_. Filling the list drops its selection, so
 * setCurrent has to come after it.
 */
#include "plugins/archive/backup/schedules/schedule_panel.h"

#include "engine/interfaces/engine_values.h"
#include "platform/base/locale.h"
#include "platform/window/input.h"
#include "plugins/archive/task_controls.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/plugin_app.h"
#include "plugins/framework/time_stamps.h"

namespace tovan::ferrow {
namespace {

// One choice of how often, with the texts that the combo box, the list and the explanation use for
// it.
struct Option {
    ScheduleType type;
    int name;
    /// In the list; %1: its time of day, %2: its day of the week, %3: its minutes.
    int inList;
    // What it means for a new schedule, and for one that has its time of day; %1: the product
    int meaning;
    int meaningSaved;
};
// The order is that of the combo box: the constructor adds the names from first to last, and
// type() looks up the selected index here. ST_Once has to stay first, since select(0) and a
// missing selection both stand for it.
constexpr Option kOptions[] = {
    {ST_Once, text::kByHand, text::kByHand, text::kRunsByHand, text::kRunsByHand},
    {ST_Daily, text::kDaily, text::kAsksDaily, text::kAsksAtThisTime, text::kMissedWaits},
    {ST_Weekly, text::kWeekly, text::kAsksWeekly, text::kAsksAtThisTime, text::kMissedWaits},
    {ST_EveryXXMinutes, text::kEveryMinutes, text::kRunsEveryMinutes, text::kRunsByItself,
     text::kRunsByItself},
};

enum Column { kName, kOften, kMade };

constexpr std::u16string_view kPanel = u"archiveTask.scheduler";
constexpr int kMostMinutes = 999;
constexpr UINT kChosen = LVIS_SELECTED | LVIS_FOCUSED;

/// -1 for a type that the panel does not offer.
int indexOf(ScheduleType type) {
    const auto* const found = std::ranges::find(kOptions, type, &Option::type);
    return found == std::end(kOptions) ? -1 : static_cast<int>(found - kOptions);
}

/// What its last backup has come to, by whether there was a good one.
struct Outcomes {
    // For a backup that neither failed nor was stopped and has no count worth telling.
    int rests;
    int failed;
    int stopped;
};
constexpr Outcomes kMadeBefore{text::kLastMade, text::kLastFailed, text::kLastStopped};
constexpr Outcomes kNotMade{text::kNeverMade, text::kOnlyFailed, text::kOnlyStopped};
constexpr Outcomes kChanged{text::kUnmadeSinceChange, text::kFailedSinceChange,
                            text::kStoppedSinceChange};

/// How its last backup went.
int outcomeText(const BackupSchedule& schedule) {
    // Comes first, because leftOut and madeAt may still tell of the backup before the one that was
    // broken off.
    if (schedule.isUnderWay) return text::kBrokenOff;
    const Outcomes& texts = schedule.madeAt               ? kMadeBefore
                            : schedule.isChangedSinceMade ? kChanged
                                                          : kNotMade;
    if (schedule.leftOut == kFailed) return texts.failed;
    if (schedule.leftOut == kStopped) return texts.stopped;
    // Has to come before the test for 0: forgetBackups sets leftOut to 0, so a schedule whose
    // folders were changed would otherwise read as complete although madeAt is empty.
    if (!schedule.madeAt || !schedule.leftOut || schedule.leftOut == kKeptCopies)
        return texts.rests;
    if (schedule.leftOut == 0) return text::kLastComplete;
    return schedule.leftOut == 1 ? text::kLastLacksOne : text::kLastLacksMany;
}

/// Of one of today its time, else its day.
std::u16string shortMoment(const SYSTEMTIME& local) {
    // The days are compared as formatted text, so a backup made at 23:59 is given by its date two
    // minutes later.
    const std::u16string day = GetDateFormat(local);
    return day == GetDateFormat(GetLocalTime()) ? GetTimeFormat(local) : day;
}

}  // namespace

std::u16string describeRepeat(const plugin::PluginHost& host, const BackupSchedule& schedule) {
    const int option = indexOf(schedule.repeat.type);
    // The time of saving is also the time at which it is due: FillScheduleTask takes the start
    // from the same field.
    const SYSTEMTIME& saved = schedule.record.savedAt;
    if (option < 0) return {};
    if (schedule.repeat == Repeat{ST_EveryXXMinutes, 1}) return host.ownText(text::kRunsEachMinute);
    // All three values are passed whatever the type, and the text decides which of them appear.
    // The weekday texts have to follow each other from Sunday on: a schedule saved on a Wednesday,
    // day 3, takes kOnSundays + 3.
    return host.ownText(kOptions[option].inList, GetTimeFormat(saved),
                        host.ownText(text::kOnSundays + saved.dayOfWeek % 7),
                        schedule.repeat.minutes);
}

// host_ has to be built first, as the other members are fetched through it and schedules_ keeps a
// reference to it. Because of that reference a panel must also stay where it was built.
SchedulePanel::SchedulePanel(std::u16string_view taskName)
    : host_(plugin::thisPlugin().host(), taskName),
      task_(owningTask<IArchiveTask>(host_)),
      schedules_(host_),
      option_(host_.control(u"scheduler.option.combo")),
      arrows_(host_.control(u"scheduler.every.spin")),
      list_(host_.control(u"scheduler.listView")) {
    for (const Option& option : kOptions) option_.addString(host_.ownText(option.name));
    option_.select(0);
    arrows_.setBuddy(host_.control(u"scheduler.every.edit"));
    arrows_.setRange(1, kMostMinutes);
    arrows_.setPos(1);
    constexpr int kTileHeight = 68;
    list_.setItemHeight(kTileHeight);
    list_.setExtendedStyle(LVS_EX_TILES, LVS_EX_TILES);
    if (const auto ground = skinColor(host_, u"paper.side.eclr")) list_.setBkColor(*ground);
    const int width = GetPlace(list_).width();
    list_.insertColumn(kName, {.text = host_.ownText(text::kColumnName), .width = width});
    list_.insertColumn(kOften, {.text = host_.ownText(text::kColumnOften)});
    list_.insertColumn(kMade, {.text = host_.ownText(text::kColumnMade)});
    raiseControls(host_,
                  {u"scheduler.condense.btn", u"scheduler.listView", u"scheduler.delete.button",
                   u"scheduler.report.button", u"scheduler.option.combo", u"scheduler.every.edit",
                   u"archiveTask.save.button"});
    // The combo box and the rows have to be filled before setCurrent, which looks for a row and
    // ends by showing the chosen type.
    FillList();
    setCurrent(kNoSchedule);
    layOut();
}

// How often

ScheduleType SchedulePanel::type() const {
    // Without a selection the index is negative, which counts as the first option, ST_Once.
    return kOptions[std::max(option_.selected(), 0)].type;
}

void SchedulePanel::setType(ScheduleType type) {
    // A type that is not offered leaves the choice as it is. Selecting in code sends no
    // CBN_SELCHANGE, so OnOptionChanged does not run and the task is not told from here.
    if (indexOf(type) >= 0) option_.select(indexOf(type));
    showType();
}

void SchedulePanel::OnOptionChanged() {
    showType();
    task_->FollowRepeat();
}

void SchedulePanel::showType() const {
    for (const auto* id :
         {u"scheduler.every.edit", u"scheduler.every.spin", u"scheduler.spin.stxt"}) {
        offerControl(host_.control(id), type() == ST_EveryXXMinutes);
    }
    showMeaning();
    // Whatever stands above the minutes moves.
    if (const auto box = skinElement(host_, u"scheduler.option.combo")) box->Update();
}

void SchedulePanel::showMeaning() const {
    SetWindowText(host_.control(u"scheduler.when.stxt"), meaning());
}

std::u16string SchedulePanel::meaning() const {
    // type() returns only types out of kOptions, so the index is never -1. The cases below are
    // tried in order of weight: a destination that rules the repeat out, then unsaved changes,
    // then the plain meaning.
    const Option& option = kOptions[indexOf(type())];
    if (option.type == ST_EveryXXMinutes && asks(&IArchiveTask::IsOpticalDestination))
        return host_.ownText(text::kOnlyWithFolder);
    const auto shown = schedules_.find(current_);
    if (shown && asks(&IArchiveTask::IsCurrentTaskChanged))
        return host_.ownText(text::kGoesOnAsItWas, shown->name);
    // Only the type is compared, not the minutes. For a daily schedule without unsaved changes,
    // the daily option gives kMissedWaits, while a type other than the saved one gives the text
    // for a new schedule.
    const bool isSaved = shown && shown->repeat.type == option.type;
    return host_.ownText(isSaved ? option.meaningSaved : option.meaning, host_.appName());
}

// Open and closed

void SchedulePanel::Expand() {
    setOpen(true);
    SetFocus(host_.control(u"scheduler.condense.btn"));
}

void SchedulePanel::Condense() {
    setOpen(false);
    // Only after setOpen, which is what offers this button again.
    SetFocus(host_.control(u"scheduler.expand.btn"));
}

void SchedulePanel::setOpen(bool isOpen) {
    // layOut reads the flag, so it is set first; the task is told of the size once the panel has
    // its new place.
    isOpen_ = isOpen;
    layOut();
    task_->UpdateSize();
}

void SchedulePanel::layOut() const {
    const HWND window = host_.control(kPanel);
    offerControl(window, isOpen_);
    offerControl(host_.control(u"scheduler.expand.btn"), !isOpen_);
    if (const auto panel = skinElement(host_, kPanel)) {
        // A closed panel is shifted by its own width: one that is 240 wide gets -240, an open one
        // 0.
        panel->put_OffsetRight(isOpen_ ? 0 : -GetPlace(window).width());
        panel->Update();
    }
}

// The list

void SchedulePanel::FillList() const {
    // The selection goes with the rows, so each caller goes on to setCurrent, DeleteSelected by
    // way of reset.
    list_.deleteAllItems();
    for (const BackupSchedule& schedule : schedules_.all()) {
        const int row = list_.insertItem({.text = schedule.name, .param = schedule.id});
        list_.setItem({.item = row, .subItem = kOften, .text = describeRepeat(host_, schedule)});
        // What is at work shows its step in place of its last outcome. It must not get the warning
        // colour either, although isLacking is true as long as isUnderWay is set.
        const auto* const work = workOf(schedule.id);
        list_.setItem({.item = row,
                       .subItem = kMade,
                       .text = work ? describe(*work) : outcomeOf(schedule),
                       .color = !work && schedule.isLacking() ? skinColor(host_, u"bad.text.eclr")
                                                              : std::nullopt});
    }
    const bool isEmpty = list_.itemCount() == 0;
    offerControl(list_, !isEmpty);
    offerControl(host_.control(u"scheduler.empty.stxt"), isEmpty);
}

std::u16string SchedulePanel::outcomeOf(const BackupSchedule& schedule) const {
    const auto made = schedule.madeAt
                          ? FileTimeToSystemTime(FileTimeToLocalFileTime(*schedule.madeAt))
                          : std::nullopt;
    return host_.ownText(outcomeText(schedule), made ? plugin::formatMoment(*made) : u"",
                         host_.formatNumber(schedule.leftOut.value_or(0)),
                         made ? shortMoment(*made) : u"");
}

// The pointer leads into atWork_ and holds only until refresh replaces that list.
const plugin::TaskPanes::Step* SchedulePanel::workOf(LONG id) const {
    const auto found = std::ranges::find(atWork_, id, &BackupAtWork::id);
    return found == atWork_.end() ? nullptr : &found->step;
}

std::u16string SchedulePanel::describe(const plugin::TaskPanes::Step& step) const {
    if (step.text.empty()) return host_.ownText(text::kRunsNow);
    // At 0 percent or below only the step is named; at 40 its text and the 40 are put together.
    return step.percent <= 0 ? step.text : host_.ownText(text::kStepSoFar, step.text, step.percent);
}

void SchedulePanel::setCurrent(LONG id) {
    // Set before the list is touched: selecting a row comes back as LVN_ITEMCHANGED, and
    // followSelection stops when that row is already the current one.
    current_ = id;
    // Item -1 stands for all rows, so no old highlight remains beside the new one. With
    // kNoSchedule it stays at that.
    list_.setItemState(-1, 0, kChosen);
    if (const int row = list_.findItem(id); row >= 0) {
        list_.setItemState(row, kChosen, kChosen);
        list_.ensureVisible(row);
    }
    offerControl(host_.control(u"scheduler.delete.button"), id != kNoSchedule);
    // Depends on whether a report is kept, not on the id alone: a schedule that has not run yet
    // has none.
    offerControl(host_.control(u"scheduler.report.button"), !schedules_.lastResult(id).empty());
    showType();
}

LONG SchedulePanel::selectedId() const {
    const int row = list_.nextItem(-1, LVNI_SELECTED);
    return row < 0 ? kNoSchedule : static_cast<LONG>(list_.itemParam(row));
}

void SchedulePanel::showStored(LONG id) {
    // The list is read again first, or a schedule that was just added would have no row to select.
    FillList();
    setCurrent(id);
    Expand();
}

void SchedulePanel::refresh(std::vector<BackupAtWork> atWork) {
    // Has to happen before any row is looked at, because workOf, and through it FillList, reads
    // atWork_.
    const auto before = std::exchange(atWork_, std::move(atWork));
    // One may also have been given up before it began.
    const auto isOutdated = [this](const BackupSchedule& each) {
        // Compares what the row says with what is stored now. The wording may also age by itself,
        // as shortMoment gives a time today and a date tomorrow.
        const int row = list_.findItem(each.id);
        return row >= 0 && !workOf(each.id) && list_.itemText(row, kMade) != outcomeOf(each);
    };
    // The list is filled again only if other schedules are at work than before or a row is
    // outdated. When schedule 4 merely goes from 10 to 20 percent, the ids are equal and just its
    // cell is written below, which leaves the selection alone.
    if (!std::ranges::equal(before, atWork_, {}, &BackupAtWork::id, &BackupAtWork::id) ||
        std::ranges::any_of(schedules_.all(), isOutdated)) {
        FillList();
        return setCurrent(current_);
    }
    for (const auto& [id, step] : atWork_) {
        const int row = list_.findItem(id);
        const std::u16string now = describe(step);
        if (row >= 0 && list_.itemText(row, kMade) != now)
            list_.setItem({.item = row, .subItem = kMade, .text = now});
    }
}

void SchedulePanel::reset() {
    // Tells the task nothing; DeleteSelected calls FollowRepeat itself. setCurrent comes last so
    // that the explanation is worded for no schedule.
    setType(ST_Once);
    setMinutes(1);
    setCurrent(kNoSchedule);
}

bool SchedulePanel::open(LONG id) {
    // The task has to accept the schedule before current_ changes, so that after a failure the
    // panel still marks the former one.
    if (list_.findItem(id) < 0 || FAILED(task_->UpdateScheduledTask(id))) return false;
    setCurrent(id);
    // Or nothing would show whose backup this is.
    if (!isOpen_) setOpen(true);
    return true;
}

void SchedulePanel::followSelection() {
    const LONG wanted = selectedId();
    if (wanted == current_) return;
    // An empty selection, a wish to keep the changes and a failed open all end alike: the
    // highlight goes back to current_.
    if (wanted == kNoSchedule || !mayOpen(wanted) || !open(wanted)) setCurrent(current_);
}

void SchedulePanel::reopen() {
    if (mayOpen(current_)) open(current_);
}

bool SchedulePanel::mayOpen(LONG id) const {
    VARIANT_BOOL losesChoices = false;
    task_->LosesChoices(id, &losesChoices);
    // The question comes up only when choices would be lost, and any answer but IDYES keeps them.
    return !losesChoices ||
           host_.messageBox(host_.ownText(text::kAskDiscardChanges), MB_YESNO,
                            host_.verbs(hub_text::kVerbDiscard, hub_text::kVerbKeep)) == IDYES;
}

void SchedulePanel::DeleteSelected() {
    // Takes the highlighted row rather than current_; the two can differ until the selection timer
    // of SchedulerCtrl has run.
    const LONG id = selectedId();
    if (id == kNoSchedule) return;
    const std::u16string question =
        host_.ownText(text::kAskDeleteSchedule, list_.itemText(list_.findItem(id)));
    if (host_.messageBox(question, MB_YESNO,
                         {host_.ownText(text::kVerbDelete), host_.hubText(hub_text::kVerbKeep)}) !=
        IDYES)
        return;
    if (FAILED(schedules_.remove(id))) {
        host_.messageBox(host_.ownText(text::kScheduleNotDeleted), MB_ICONWARNING);
        return;
    }
    task_->InvalidateCurrentTask();
    FillList();
    // Its repeat would make a new schedule of the next backup.
    reset();
    task_->FollowRepeat();
    // reset has withdrawn the delete button, which may have had the focus. An empty list is not
    // offered either, so the combo box takes the focus then.
    SetFocus(list_.itemCount() > 0 ? list_.hwnd() : option_.hwnd());
}

bool SchedulePanel::asks(HRESULT (IArchiveTask::*question)(VARIANT_BOOL*)) const {
    return isSet(task_, question);
}

}  // namespace tovan::ferrow
