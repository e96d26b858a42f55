#pragma once

#include "launcher/hubapi/interfaces/schedule_interfaces.h"
#include "plugins/archive/backup/agenda.h"
#include "plugins/archive/backup/backup_end.h"
#include "plugins/archive/backup/backup_record.h"
#include "plugins/archive/backup/backup_terms.h"
#include "plugins/framework/task_host.h"

namespace tovan::ferrow {

struct Repeat {
    ScheduleType type = ST_Once;
    /// Counts only with ST_EveryXXMinutes.
    LONG minutes = 1;

    friend bool operator==(const Repeat&, const Repeat&) = default;
};

// In place of how many files a backup has left out
inline constexpr LONG kFailed = -1;
/// By its user.
inline constexpr LONG kStopped = -2;
/// Only files whose copies its user would not have replaced.
inline constexpr LONG kKeptCopies = -3;

/// It begins at the minute at which its record was saved.
struct BackupSchedule {
    /// kNoSchedule until it is stored.
    LONG id = kNoSchedule;
    std::u16string name;
    Repeat repeat;
    BackupRecord record;
    BackupTerms terms;
    /// When it last succeeded.
    std::optional<FILETIME> madeAt{};
    /// It was made only before its folders or kinds of files were changed.
    bool isChangedSinceMade = false;
    /// How many files its last backup has left out, kFailed, kStopped or kKeptCopies. Earlier
    /// versions did not note it.
    std::optional<LONG> leftOut{};

    /// Its last backup has begun and not ended. If it is not at work, it was broken off.
    bool isUnderWay = false;

    /// Of one by hand: the schedule that keeps the same choices, and has that name.
    LONG savedAs = kNoSchedule;
    /// What its user has chosen since the schedule was saved.
    ChosenPlaces chosen{};

    /// Its last backup lacks something against its user's will.
    bool isLacking() const {
        return isUnderWay || (leftOut.value_or(0) != 0 && leftOut != kKeptCopies);
    }
    /// Whose last backup it is.
    LONG schedule() const { return id < 0 ? savedAs : id; }
    /// When it is due; else it runs by itself.
    bool asksFirst() const { return repeat.type != ST_EveryXXMinutes; }
    /// Who has missed one need not come for it.
    bool comesAgainByItself() const { return id >= 0 && !asksFirst(); }
    /// Whether what is said of one holds for the other. By hand, the folders and kinds of files
    /// make the backup.
    bool isSameAs(const BackupSchedule& other) const {
        return id == other.id && (id >= 0 || record.isLike(other.record));
    }
    /// Whether both copy the same files to the same place in the same way.
    bool makesSameAs(const BackupSchedule& other) const {
        return record.isLike(other.record) && record.changedSince == other.record.changedSince &&
               terms.layout == other.terms.layout && terms.kinds == other.terms.kinds;
    }
};

/// What a backup says, with the name of its schedule.
std::u16string phrasedFor(const BackupSchedule& schedule, const plugin::PluginHost& host,
                          const std::u16string& text);

/// The backup task's schedules in the launcher's scheduler. Those that hold no BackupRecord are
/// passed over. What a record has no room for is kept in the user's settings.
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
    /// A backup that may have begun some time ago, with the name that its schedule has now.
    BackupSchedule underNewName(BackupSchedule backup) const;

    /// Adds it and gives it an id, or replaces the one with its id.
    HRESULT StoreSchedule(BackupSchedule& schedule) const;
    HRESULT remove(LONG id) const;
    void noteUnderWay(LONG id, bool isUnderWay) const;
    /// How a backup has ended: what `leftOut` of its schedule is from now on, and what there is to
    /// say of it. That holds for no schedule that has been given other folders or kinds of files
    /// meanwhile. One that has saved nothing (`hadFiles`) is no first backup.
    void noteResult(const BackupSchedule& backup, LONG leftOut, const std::u16string& text,
                    bool hadFiles = true) const;
    /// What it says; empty when none is known.
    std::u16string lastResult(LONG id) const;
    /// Earlier versions took the terms from the options at each run. From now on those of today
    /// hold.
    void keepTerms() const;

  private:
    void forgetBackups(LONG id) const;
    std::optional<BackupSchedule> read(LONG id, const ComPtr<IHubScheduledTask>& task) const;

    const plugin::TaskHost& host_;
    const ComPtr<IHubScheduler> scheduler_;
};

}  // namespace tovan::ferrow
