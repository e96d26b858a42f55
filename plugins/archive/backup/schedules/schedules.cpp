/*
 * Reads and writes backup schedules, each split between a task in the launcher's scheduler and
 * settings named after its id. The task holds the name, the repeat and the record; the settings
 * hold the terms and how the last backup went, and a text file holds its report. Reading joins
 * these parts into a BackupSchedule. noteUnderWay and noteResult record the course of a backup and
 * do not do each other's work: the mark set at the start has to be cleared by a call of its own.
 * Storing a schedule that makes a different backup discards these notes.
 */
#include "plugins/archive/backup/schedules/schedules.h"

#include "engine/interfaces/engine_values.h"
#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/shell/special_folders.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "plugins/archive/texts.h"

namespace tovan::ferrow {
namespace {

using plugin::PluginSetting;
using Task = IHubScheduledTask;

// Empty when the custom data holds no array or fromBytes does not accept its bytes. read then
// passes the task over, so tasks of another kind may share the scheduler.
std::optional<BackupRecord> ReadScheduleRecord(const ComPtr<Task>& task) {
    const VARIANT data = valueOf(task, &Task::get_CustomData);
    const auto* const array = data.get<SAFEARRAY>();
    if (!array) return {};
    const auto bytes = array->elements<BYTE>();
    return BackupRecord::fromBytes(std::as_bytes(std::span(bytes)));
}

// The settings of one schedule

std::u16string termsOf(LONG id) {
    // The id makes the name unique: schedule 3 has BackupTerms3.
    return format(u"BackupTerms%d", id);
}
/// In minutes since 1601, UTC, or kBeforeItsChange.
std::u16string madeAtOf(LONG id) {
    return format(u"BackupMadeAt%d", id);
}
std::u16string leftOutOf(LONG id) {
    return format(u"BackupLeftOut%d", id);
}
std::u16string underWayOf(LONG id) {
    return format(u"BackupUnderWay%d", id);
}
/// A setting has no room for the names of many files.
std::u16string reportOf(LONG id) {
    return joinPath(SHGetFolderPath(CSIDL_APPDATA), format(u"Tovan\\BackupReport%d.txt", id));
}
// Cannot be mistaken for a time, since those are above 0. A plain 0 means that no good backup is
// known.
constexpr LONG kBeforeItsChange = -1;
// A FILETIME counts steps of 100 nanoseconds and needs 64 bits; in whole minutes the time fits
// into a LONG setting.
constexpr FILETIME kMinute = 60 * kFileTimeStepsPerSecond;

void SetScheduleRepeat(Task& task, const Repeat& repeat, const SYSTEMTIME& today) {
    CheckError(task.put_ScheduleType(repeat.type));
    if (repeat.type == ST_Daily) CheckError(task.SetRepeatDaily(1));
    // The days are bits, counted from Sunday: a schedule saved on a Wednesday, day 3, gets 1 << 3
    // = 8.
    if (repeat.type == ST_Weekly)
        CheckError(task.SetRepeatWeekly(1, ScheduleDaysOfWeek{1 << today.dayOfWeek}));
    if (repeat.type == ST_EveryXXMinutes) CheckError(task.SetRepeatMinute(repeat.minutes));
    CheckError(task.put_ScheduleFlags(SFT_NoEndDate));
}

void FillScheduleTask(Task& task, const BackupSchedule& schedule) {
    // The moment of saving gives both the first day and the time of day: what is saved at 14:35 is
    // due at 14:35.
    const SYSTEMTIME& now = schedule.record.savedAt;
    const auto number = [](WORD value) { return static_cast<std::int16_t>(value); };
    std::vector<BYTE> bytes;
    for (const std::byte byte : schedule.record.toBytes())
        bytes.push_back(std::to_integer<BYTE>(byte));

    CheckError(task.put_TaskName(schedule.name));
    SetScheduleRepeat(task, schedule.repeat, now);
    CheckError(task.put_CustomData(SAFEARRAY(bytes)));
    CheckError(task.SetValidBegin(number(now.year), number(now.month), number(now.day)));
    CheckError(task.put_StartHour(number(now.hour)));
    CheckError(task.put_StartMinute(number(now.minute)));
}

}  // namespace

std::u16string phrasedFor(const BackupSchedule& schedule, const plugin::PluginHost& host,
                          const std::u16string& text) {
    return schedule.name.empty() ? text : host.ownText(text::kOfSchedule, schedule.name, text);
}

std::optional<BackupSchedule> Schedules::read(LONG id, const ComPtr<Task>& task) const {
    auto record = ReadScheduleRecord(task);
    if (!record) return {};
    Repeat repeat{valueOf(task, &Task::get_ScheduleType)};
    // For other types minutes stays at 1, so that a number without meaning cannot make two equal
    // repeats differ.
    if (repeat.type == ST_EveryXXMinutes) repeat.minutes = valueOf(task, &Task::GetRepeatMinute);
    auto terms = BackupTerms::fromText(host_.get(PluginSetting<std::u16string>{termsOf(id)}));
    // Without usable stored terms, those of today stand in. This reads the record, so it has to
    // come before the record is moved away below.
    if (!terms) terms = BackupTerms::now(host_, record->types);
    const auto minutes = host_.stored(PluginSetting<LONG>{madeAtOf(id)});
    // Both 0 and kBeforeItsChange give no time; the latter sets isChangedSinceMade instead.
    const auto madeAt = minutes > 0 ? std::optional(FILETIME(*minutes) * kMinute) : std::nullopt;
    return BackupSchedule{.id = id,
                          .name = valueOf(task, &Task::get_TaskName).str(),
                          .repeat = repeat,
                          .record = std::move(*record),
                          .terms = std::move(*terms),
                          .madeAt = madeAt,
                          .isChangedSinceMade = minutes == kBeforeItsChange,
                          .leftOut = host_.stored(PluginSetting<LONG>{leftOutOf(id)}),
                          .isUnderWay = host_.get(PluginSetting<LONG>{underWayOf(id)}) != 0};
}

bool Schedules::GetScheduler() const {
    if (!scheduler_) host_.messageBox(host_.ownText(text::kNoScheduler), MB_ICONWARNING);
    return bool(scheduler_);
}

std::optional<BackupSchedule> Schedules::find(LONG id) const {
    ComPtr<Task> task;
    if (id < 0 || !scheduler_ || FAILED(scheduler_->Get(id, &task))) return {};
    return read(id, task);
}

std::optional<BackupSchedule> Schedules::findByName(std::u16string_view name) const {
    for (BackupSchedule& schedule : all()) {
        // The vector from all() is a temporary of this loop, so the match can be moved out of it.
        // If several names match, the first in sorted order is taken.
        if (equalIgnoringCase(schedule.name, name)) return std::move(schedule);
    }
    return {};
}

std::vector<BackupSchedule> Schedules::all() const {
    std::vector<BackupSchedule> found;
    LONG count = 0;
    // Without a scheduler the count stays 0 and the result is empty.
    if (scheduler_) scheduler_->Count(&count);
    for (LONG index = 0; index < count; ++index) {
        LONG id = 0;
        ComPtr<Task> task;
        // GetNext goes on from the call before it, so only index 0 uses GetFirst. A task that
        // cannot be fetched is skipped, not treated as the end.
        if (FAILED(index == 0 ? scheduler_->GetFirst(&id, &task) : scheduler_->GetNext(&id, &task)))
            continue;
        if (auto schedule = read(id, task)) found.push_back(std::move(*schedule));
    }
    std::ranges::sort(found,
                      [](const auto& a, const auto& b) { return lstrcmpi(a.name, b.name) < 0; });
    return found;
}

BackupSchedule Schedules::underNewName(BackupSchedule backup) const {
    // schedule() leads from a backup by hand to its schedule through savedAs. If that is gone or
    // makes a different backup by now, the name stays as it was.
    auto schedule = find(backup.schedule());
    if (schedule && schedule->makesSameAs(backup)) backup.name = std::move(schedule->name);
    return backup;
}

HRESULT Schedules::StoreSchedule(BackupSchedule& schedule) const {
    if (!scheduler_) return E_FAIL;
    // Read before Set replaces it, since the comparison below needs the former state.
    const auto before = find(schedule.id);
    const HRESULT result = resultOf([&] {
        ComPtr<Task> task;
        CheckError(scheduler_->Create(&task));
        FillScheduleTask(*task, schedule);
        // Add supplies the id of a new schedule, and the names of the settings depend on it. So no
        // setting is written until the scheduler has taken the task.
        return schedule.id == kNoSchedule ? scheduler_->Add(task.get(), &schedule.id)
                                          : scheduler_->Set(schedule.id, task.get());
    });
    if (FAILED(result)) return result;
    host_.set(PluginSetting<std::u16string>{termsOf(schedule.id)}, schedule.terms.text());
    // The id may have been another schedule's before.
    if (before && before->makesSameAs(schedule)) return result;
    forgetBackups(schedule.id);
    // Has to follow forgetBackups, which sets the same setting to 0. Testing isChangedSinceMade as
    // well keeps the mark through a second change in a row, when madeAt is already empty.
    if (before && (before->madeAt || before->isChangedSinceMade))
        host_.set(PluginSetting<LONG>{madeAtOf(schedule.id)}, kBeforeItsChange);
    return result;
}

HRESULT Schedules::remove(LONG id) const {
    const HRESULT result = scheduler_ ? scheduler_->Remove(id) : E_FAIL;
    // The settings go only after the task has, so a failed removal leaves the schedule whole.
    if (FAILED(result)) return result;
    host_.set(PluginSetting<std::u16string>{termsOf(id)}, u"");
    forgetBackups(id);
    return result;
}

void Schedules::forgetBackups(LONG id) const {
    for (const std::u16string& name : {madeAtOf(id), leftOutOf(id), underWayOf(id)})
        host_.set(PluginSetting<LONG>{name}, 0);
    DeleteFile(reportOf(id));
}

void Schedules::noteUnderWay(LONG id, bool isUnderWay) const {
    if (id >= 0) host_.set(PluginSetting<LONG>{underWayOf(id)}, isUnderWay);
}

void Schedules::noteResult(const BackupSchedule& backup, LONG leftOut, const std::u16string& text,
                           bool hadFiles) const {
    const auto schedule = find(backup.schedule());
    if (!schedule || !schedule->makesSameAs(backup)) return;
    // Its user would rely on a backup that nobody has made yet.
    if (!hadFiles && !schedule->madeAt) return;
    // A failed or stopped backup keeps the time of the last good one. One that left out 2 files
    // still counts as made, and so does kKeptCopies although it is negative.
    if (leftOut >= 0 || leftOut == kKeptCopies)
        host_.set(PluginSetting<LONG>{madeAtOf(schedule->id)},
                  static_cast<LONG>(GetSystemTimeAsFileTime() / kMinute));
    host_.set(PluginSetting<LONG>{leftOutOf(schedule->id)}, leftOut);
    // An earlier report must not be taken for this one.
    const std::u16string report = reportOf(schedule->id);
    const std::string bytes = toUtf8(text);
    if (!replaceFile(report, std::as_bytes(std::span(bytes)))) DeleteFile(report);
}

std::u16string Schedules::lastResult(LONG id) const {
    // noteResult writes reports only under ids that find accepts, so there is none for kNoSchedule
    // and the panel offers no report then.
    const auto report = readFile(reportOf(id));
    if (!report) return {};
    return fromUtf8({reinterpret_cast<const char*>(report->data()), report->size()});
}

// Writes back what read came up with: stored terms remain, and those that read had to take from
// today become fixed.
void Schedules::keepTerms() const {
    for (const BackupSchedule& schedule : all())
        host_.set(PluginSetting<std::u16string>{termsOf(schedule.id)}, schedule.terms.text());
}

}  // namespace tovan::ferrow
