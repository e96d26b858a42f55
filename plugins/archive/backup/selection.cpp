/*
 * Remembers in the host's settings what the last backup was begun with and gives it back as a
 * Selection. note() writes a schedule's id or, for changed choices, kManualRun with the schedule
 * they came from; read() turns that back. The two handlers keep the stored ids in step when
 * schedules are saved or deleted.
 */
#include "plugins/archive/backup/selection.h"

#include "plugins/archive/settings.h"

namespace tovan::ferrow {
namespace {

using plugin::PluginSetting;

/// A schedule as it was saved, kManualRun for what its user has chosen, or kNoSchedule.
constexpr PluginSetting<LONG> kLastRunTaskID{u"LastRunTaskID", kNoSchedule};
/// With kManualRun: the schedule that was selected then.
constexpr PluginSetting<LONG> kChangedSchedule{u"LastRunChangedTaskID", kNoSchedule};
/// Of what writeLastRun() has, which knows only paths.
const PluginSetting<std::u16string> kPlaces{u"LastRunPlaces"};

}  // namespace

bool Selection::makes(const BackupSchedule& backup, const Schedules& schedules) const {
    if (choices)
        return choices->record.isLike(backup.record) &&
               choices->record.changedSince == backup.record.changedSince;
    const auto saved = schedules.find(schedule);
    return saved && saved->makesSameAs(backup);
}

void LastSelection::note(const Selection& begun) const {
    host_.set(kLastRunTaskID, begun.choices ? kManualRun : begun.schedule);
    host_.set(kChangedSchedule, begun.choices ? begun.schedule : kNoSchedule);
    // The record and places of an earlier run stay stored here, but read() leaves them aside in
    // both cases.
    if (!begun.choices || !host_.get(setting::kRememberSelections)) return;
    writeLastRun(begun.choices->record);
    host_.set(kPlaces, begun.choices->places.text());
}

Selection LastSelection::read() const {
    const LONG last = host_.get(kLastRunTaskID);
    // An id whose schedule no longer exists is read on like a manual run.
    if (schedules_.find(last)) return {.schedule = last};
    Selection changed{.schedule = host_.get(kChangedSchedule)};
    auto record = host_.get(setting::kRememberSelections) ? readLastRun() : std::nullopt;
    if (record) changed.choices = {std::move(*record), ChosenPlaces::fromText(host_.get(kPlaces))};
    return changed;
}

void LastSelection::OnScheduleSaved(LONG id) const {
    // With 3 stored and 3 saved, note() makes 3 the last run and clears kChangedSchedule, so
    // read() gives plain schedule 3.
    if (host_.get(kChangedSchedule) == id) note({.schedule = id});
}

void LastSelection::OnScheduleDeleted(LONG id) const {
    if (host_.get(kLastRunTaskID) == id) host_.set(kLastRunTaskID, kManualRun);
    if (host_.get(kChangedSchedule) == id) host_.set(kChangedSchedule, kNoSchedule);
}

}  // namespace tovan::ferrow
