#pragma once

#include <vector>

#include "launcher/hubapi/schedules/schedule.h"
#include "launcher/hubapi/schedules/work_item_name.h"
#include "platform/scheduler/work_items.h"

namespace tovan::launcher {

/// The schedules of all tasks, each kept as a work item. Failures are thrown as HRESULTs.
class ScheduleStore {
  public:
    struct Entry {
        WorkItemName name;
        WorkItem item;
    };

    /// Throws when schedules cannot be kept.
    ScheduleStore();

    /// Those whose component id begins so, by id.
    std::vector<Entry> list(std::u16string_view componentId) const;
    /// E_FAIL when there is none, or when it is another component's.
    Entry FindWorkItem(std::u16string_view componentId, LONG id) const;
    static Schedule LoadTaskFromWorkItem(const Entry& entry);

    /// Returns the schedule's new id.
    LONG add(const Schedule& schedule) const;
    /// A failure leaves the old schedule.
    void replace(const Entry& entry, const Schedule& schedule) const;
    void DeleteWorkItem(const Entry& entry) const;

    /// Disables the work item and records its next run in its name.
    void suspend(Entry entry) const;
    /// Enables it. A run that fell into the time between is still due.
    void resume(Entry entry) const;

  private:
    LONG FindFreeScheduleId() const;
    void rewrite(Entry& entry) const;

    WorkItems items_;
};

}  // namespace tovan::launcher
