#pragma once

#include "launcher/hubapi/interfaces/schedule_interfaces.h"
#include "plugins/archive/backup/agenda.h"
#include "plugins/archive/backup/backup_record.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

struct Repeat {
    ScheduleType type = ST_Once;
    /// Counts only with ST_EveryXXMinutes.
    LONG minutes = 1;

    friend bool operator==(const Repeat&, const Repeat&) = default;
};

/// It begins at the minute at which its record was saved.
struct BackupSchedule {
    /// kNoSchedule until it is stored.
    LONG id = kNoSchedule;
    std::u16string name;
    Repeat repeat;
    BackupRecord record;
};

/// The backup task's schedules in the launcher's scheduler. Those that hold no BackupRecord are
/// passed over.
class Schedules {
  public:
    explicit Schedules(const plugin::TaskHost& host)
        : host_(host), scheduler_(host.taskService<IHubScheduler>()) {}

    /// False when the launcher has no scheduler, which has been told.
    bool GetScheduler() const;

    std::optional<BackupSchedule> find(LONG id) const;
    /// Without regard to case.
    std::optional<BackupSchedule> findByName(std::u16string_view name) const;
    /// By their names.
    std::vector<BackupSchedule> all() const;

    /// Adds it and gives it an id, or replaces the one with its id.
    HRESULT StoreSchedule(BackupSchedule& schedule) const;
    HRESULT remove(LONG id) const { return scheduler_ ? scheduler_->Remove(id) : E_FAIL; }

  private:
    const plugin::TaskHost& host_;
    const ComPtr<IHubScheduler> scheduler_;
};

}  // namespace tovan::ferrow
