#include "launcher/hubapi/schedules/schedule_store.h"

#include <algorithm>
#include <set>

#include "launcher/core/config/settings.h"
#include "platform/base/last_error.h"
#include "platform/system/environment.h"
#include "platform/system/modules.h"

namespace tovan::launcher {
namespace {

constexpr LONG kIdCount = 10'000;

void require(bool done) {
    if (!done) throw GetLastError() == ERROR_ACCESS_DENIED ? E_ACCESSDENIED : E_FAIL;
}

void setName(WorkItem& item, const WorkItemName& name) {
    item.name = FormatWorkItemName(name);
    item.parameters = u"Sched " + item.name;
}

WorkItem NewWorkItem(const Schedule& schedule, LONG id) {
    DWORD flags = TASK_FLAG_SYSTEM_REQUIRED | TASK_FLAG_RUN_ONLY_IF_LOGGED_ON;
    if (!readSetting(setting::kShowMSScheduleTasks)) flags |= TASK_FLAG_HIDDEN;
    WorkItem item{.application = GetModuleFileName(),
                  .creator = GetUserName(),
                  .comment = schedule.taskName,
                  .flags = flags,
                  .data = schedule.customData,
                  .trigger = triggerOf(schedule)};
    // The component id becomes part of a file's name.
    if (!parseGuid<char16_t>(schedule.componentId) || !isValid(item.trigger)) throw E_INVALIDARG;
    setName(item, {id, schedule.triggerOptions, schedule.componentId});
    item.planAfter(GetSystemTimeAsFileTime());
    return item;
}

}  // namespace

ScheduleStore::ScheduleStore() {
    require(items_.prepare());
}

std::vector<ScheduleStore::Entry> ScheduleStore::list(std::u16string_view componentId) const {
    std::vector<Entry> entries;
    for (const std::u16string& text : items_.names()) {
        const std::optional<WorkItemName> name = ParseWorkItemName(text);
        if (!name || name->id < 0 || !name->componentId.starts_with(componentId)) continue;
        if (auto item = items_.load(text)) entries.push_back({*name, std::move(*item)});
    }
    std::ranges::stable_sort(entries, {}, [](const Entry& entry) { return entry.name.id; });
    return entries;
}

ScheduleStore::Entry ScheduleStore::FindWorkItem(std::u16string_view componentId, LONG id) const {
    for (Entry& entry : list(componentId)) {
        if (entry.name.id == id) return std::move(entry);
    }
    throw E_FAIL;
}

Schedule ScheduleStore::LoadTaskFromWorkItem(const Entry& entry) {
    Schedule schedule = scheduleOf(entry.item.trigger);
    schedule.id = entry.name.id;
    schedule.taskName = entry.item.comment;
    schedule.componentId = entry.name.componentId;
    schedule.customData = entry.item.data;
    schedule.triggerOptions = static_cast<ScheduleTriggerFlags>(entry.name.triggerOptions);
    return schedule;
}

LONG ScheduleStore::add(const Schedule& schedule) const {
    const LONG id = FindFreeScheduleId();
    require(items_.save(NewWorkItem(schedule, id)));
    return id;
}

void ScheduleStore::replace(const Entry& entry, const Schedule& schedule) const {
    WorkItem item = NewWorkItem(schedule, entry.name.id);
    // A run that is owed stays so when only the name or the data change.
    if (item.trigger == entry.item.trigger) {
        item.due = entry.item.due;
        item.planned = entry.item.planned;
    }
    require(items_.replace(entry.item.name, item));
}

void ScheduleStore::DeleteWorkItem(const Entry& entry) const {
    require(items_.remove(entry.item.name));
}

void ScheduleStore::suspend(Entry entry) const {
    entry.item.flags |= TASK_FLAG_DISABLED;
    entry.name.recordedTime = entry.item.due;
    rewrite(entry);
}

void ScheduleStore::resume(Entry entry) const {
    if (!(entry.item.flags & TASK_FLAG_DISABLED)) return;
    entry.item.flags &= ~TASK_FLAG_DISABLED;
    rewrite(entry);
}

LONG ScheduleStore::FindFreeScheduleId() const {
    std::set<LONG> taken;
    for (const std::u16string& text : items_.names()) {
        if (const auto name = ParseWorkItemName(text)) taken.insert(name->id);
    }
    for (LONG id = 0; id < kIdCount; ++id) {
        if (!taken.contains(id)) return id;
    }
    throw E_FAIL;
}

void ScheduleStore::rewrite(Entry& entry) const {
    const std::u16string oldName = entry.item.name;
    setName(entry.item, entry.name);
    require(items_.replace(oldName, entry.item));
}

}  // namespace tovan::launcher
