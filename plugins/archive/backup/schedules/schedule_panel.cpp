#include "plugins/archive/backup/schedules/schedule_panel.h"

#include "engine/interfaces/engine_values.h"
#include "platform/base/locale.h"
#include "platform/window/input.h"
#include "plugins/archive/task_controls.h"
#include "plugins/archive/texts.h"
#include "plugins/framework/plugin_app.h"

namespace tovan::ferrow {
namespace {

struct Option {
    ScheduleType type;
    int name;
    /// In the list; %1: its minutes.
    int shortName;
    // What is said of when it runs.
    int whenSaved;
    int beforeSaving;
};
constexpr Option kOptions[] = {
    {ST_Once, text::kByHand, text::kByHand, text::kRunsByHand, text::kRunsByHand},
    {ST_Daily, text::kDaily, text::kDaily, text::kAsksDaily, text::kAsksWhenSaved},
    {ST_Weekly, text::kWeekly, text::kWeekly, text::kAsksWeekly, text::kAsksWhenSaved},
    {ST_EveryXXMinutes, text::kEveryMinutes, text::kEverySoManyMinutes, text::kRunsEveryMinutes,
     text::kCountsFromSaving},
};

enum Column { kName, kOften, kMade };

constexpr std::u16string_view kPanel = u"archiveTask.scheduler";
constexpr int kMostMinutes = 999;
constexpr int kCondensedHeight = 30;
constexpr UINT kChosen = LVIS_SELECTED | LVIS_FOCUSED;

/// -1 for a type that the panel does not offer.
int indexOf(ScheduleType type) {
    const auto* const found = std::ranges::find(kOptions, type, &Option::type);
    return found == std::end(kOptions) ? -1 : static_cast<int>(found - kOptions);
}

}  // namespace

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
    list_.setExtendedStyle(LVS_EX_FULLROWSELECT, LVS_EX_FULLROWSELECT);
    list_.insertColumn(kName, {.text = host_.ownText(text::kColumnName)});
    list_.insertColumn(kOften, {.text = host_.ownText(text::kColumnOften)});
    list_.insertColumn(kMade, {.text = host_.ownText(text::kColumnMade)});
    SetWindowText(host_.control(u"scheduler.note.stxt"),
                  host_.ownText(text::kSchedulesNote, host_.appName()));
    FillList();
    setCurrent(kNoSchedule);
    layOut(false);
}

// How often

ScheduleType SchedulePanel::type() const {
    return kOptions[std::max(option_.selected(), 0)].type;
}

void SchedulePanel::setType(ScheduleType type) {
    if (indexOf(type) >= 0) option_.select(indexOf(type));
    ShowIntervalControls();
    showWhen();
}

void SchedulePanel::OnOptionChanged() {
    ShowIntervalControls();
    showWhen();
    if (type() == ST_EveryXXMinutes && asks(&IArchiveTask::IsOpticalDestination)) {
        host_.messageBox(host_.ownText(text::kMinutesNeedFolder), MB_ICONWARNING);
    }
}

void SchedulePanel::ShowIntervalControls() const {
    for (const auto* id :
         {u"scheduler.every.edit", u"scheduler.every.spin", u"scheduler.spin.stxt"}) {
        offerControl(host_.control(id), isExpanded_ && type() == ST_EveryXXMinutes);
    }
}

void SchedulePanel::showWhen() const {
    const auto schedule = schedules_.find(current_);
    const Option& option = kOptions[indexOf(type())];
    // Another choice in the box counts only once it is saved.
    const bool isSaved = schedule && schedule->repeat.type == option.type;
    SetWindowText(
        host_.control(u"scheduler.when.stxt"),
        isSaved ? host_.ownText(option.whenSaved, GetTimeFormat(schedule->record.savedAt),
                                GetDateFormat(schedule->record.savedAt), schedule->repeat.minutes)
                : host_.ownText(option.beforeSaving));
    // What runs only by hand is no schedule.
    SetWindowText(host_.control(u"archiveTask.save.button"),
                  option.type == ST_Once ? host_.ownText(text::kSaveForLater)
                                         : host_.skinText(u"archiveTask.save.estr"));
}

// Its size

void SchedulePanel::Expand() {
    layOut(true);
    SetFocus(host_.control(u"scheduler.condense.btn"));
}

void SchedulePanel::Condense() {
    layOut(false);
    SetFocus(host_.control(u"scheduler.expand.btn"));
}

void SchedulePanel::pressAt(POINT client) {
    if (client.y < kCondensedHeight) isExpanded_ ? Condense() : Expand();
}

void SchedulePanel::layOut(bool expanded) {
    isExpanded_ = expanded;
    for (const auto* id :
         {u"archiveTask.step1.stxt", u"archiveTask.step2.stxt", u"archiveTask.step3.stxt",
          u"archiveTask.listView", u"archiveTask.browse.button"}) {
        if (const auto element = skinElement(host_, id))
            element->put_BoundRight(expanded ? kPanel : u"parent");
    }
    if (const auto panel = skinElement(host_, kPanel)) {
        panel->put_BoundBottom(expanded ? u"parent" : u"");
        panel->put_Height(kCondensedHeight);
        panel->Update();
    }
    offerControl(host_.control(u"scheduler.expand.btn"), !expanded);
    // What cannot be seen must not take the keyboard either.
    for (const auto* id : {u"scheduler.condense.btn", u"scheduler.option.combo",
                           u"scheduler.listView", u"scheduler.when.stxt", u"scheduler.note.stxt"}) {
        offerControl(host_.control(id), expanded);
    }
    offerControl(host_.control(u"scheduler.delete.button"), expanded && current_ != kNoSchedule);
    ShowIntervalControls();
    task_->UpdateSize();
}

// The list

void SchedulePanel::FillList() const {
    constexpr int kOftenWidth = 92;
    constexpr int kMadeWidth = 84;
    constexpr int kRoomForScrollBar = 16;
    list_.deleteAllItems();
    for (const BackupSchedule& schedule : schedules_.all()) {
        const int row = list_.insertItem({.text = schedule.name, .param = schedule.id});
        const int often = indexOf(schedule.repeat.type);
        list_.setItem({.item = row,
                       .subItem = kOften,
                       .text = often < 0 ? std::u16string()
                                         : host_.ownText(kOptions[often].shortName,
                                                         schedule.repeat.minutes)});
        const auto made = schedule.madeAt
                              ? FileTimeToSystemTime(FileTimeToLocalFileTime(*schedule.madeAt))
                              : std::nullopt;
        list_.setItem({.item = row,
                       .subItem = kMade,
                       .text = made ? GetDateFormat(*made) : host_.ownText(text::kNeverMade)});
    }
    list_.setColumnWidth(kName,
                         GetPlace(list_).width() - kOftenWidth - kMadeWidth - kRoomForScrollBar);
    list_.setColumnWidth(kOften, kOftenWidth);
    list_.setColumnWidth(kMade, kMadeWidth);
}

void SchedulePanel::setCurrent(LONG id) {
    current_ = id;
    list_.setItemState(-1, 0, kChosen);
    if (const int row = list_.findItem(id); row >= 0) {
        list_.setItemState(row, kChosen, kChosen);
        list_.ensureVisible(row);
    }
    offerControl(host_.control(u"scheduler.delete.button"), isExpanded_ && id != kNoSchedule);
    showWhen();
}

LONG SchedulePanel::selectedId() const {
    const int row = list_.nextItem(-1, LVNI_SELECTED);
    return row < 0 ? kNoSchedule : static_cast<LONG>(list_.itemParam(row));
}

void SchedulePanel::showStored(LONG id) {
    FillList();
    setCurrent(id);
    Expand();
}

void SchedulePanel::refresh() {
    FillList();
    setCurrent(current_);
}

void SchedulePanel::reset() {
    setType(ST_Once);
    setMinutes(1);
    setCurrent(kNoSchedule);
}

bool SchedulePanel::open(LONG id) {
    if (list_.findItem(id) < 0 || FAILED(task_->UpdateScheduledTask(id))) return false;
    setCurrent(id);
    // Or nothing would show that Start is going to save a schedule.
    if (!isExpanded_) layOut(true);
    return true;
}

void SchedulePanel::followSelection() {
    const LONG wanted = selectedId();
    if (wanted == current_) return;
    const bool stays =
        wanted == kNoSchedule ||
        (asks(&IArchiveTask::IsCurrentTaskChanged) &&
         host_.messageBox(host_.ownText(text::kAskDiscardChanges), MB_YESNO,
                          host_.verbs(hub_text::kVerbDiscard, hub_text::kVerbKeep)) != IDYES);
    if (stays || !open(wanted)) setCurrent(current_);
}

void SchedulePanel::DeleteSelected() {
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
    setCurrent(kNoSchedule);
    SetFocus(list_);
}

bool SchedulePanel::asks(HRESULT (IArchiveTask::*question)(VARIANT_BOOL*)) const {
    return isSet(task_, question);
}

}  // namespace tovan::ferrow
