#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/scheduler/trigger.h"

/// The task scheduler's store: one file "<name>.job" for each work item, in the user's data folder.
/// What fails says why in GetLastError().
namespace tovan {

enum : DWORD {
    TASK_FLAG_DISABLED = 0x4,
    TASK_FLAG_HIDDEN = 0x200,
    TASK_FLAG_SYSTEM_REQUIRED = 0x1000,
    TASK_FLAG_RUN_ONLY_IF_LOGGED_ON = 0x2000,
};

/// Something to be run at certain times.
struct WorkItem {
    std::u16string name;
    std::u16string application;
    std::u16string parameters;
    std::u16string creator;
    std::u16string comment;
    DWORD flags = 0;
    std::vector<BYTE> data;
    TASK_TRIGGER trigger;

    /// The next run as it was worked out, in UTC; 0 for none. It stays when its time passes unused,
    /// so the run is owed.
    FILETIME due = 0;
    /// When that was.
    FILETIME planned = 0;

    /// Makes the first run after that moment the one that is due.
    void planAfter(FILETIME now);
    /// The next run. A time of day comes at another moment once the time zone has changed; what is
    /// owed, or repeated day and night, does not.
    FILETIME nextRun() const;

    friend bool operator==(const WorkItem&, const WorkItem&) = default;

  private:
    bool isBoundToMoment() const;
};

class WorkItems {
  public:
    WorkItems();

    /// Makes the folder unless it exists.
    [[nodiscard]] bool prepare() const;

    std::vector<std::u16string> names() const;
    /// Nothing for one that is missing or damaged.
    std::optional<WorkItem> load(std::u16string_view name) const;
    /// A failure or a crash leaves the earlier item of that name.
    [[nodiscard]] bool save(const WorkItem& item) const;
    /// Puts the item in the place of one that may have another name. At every moment there is
    /// exactly one of the two.
    [[nodiscard]] bool replace(std::u16string_view oldName, const WorkItem& item) const;
    [[nodiscard]] bool remove(std::u16string_view name) const;
    /// Names all that cannot be loaded. The damaged ones become "<name>.damaged"; one that only
    /// cannot be read now stays.
    std::vector<std::u16string> setAsideDamaged() const;

  private:
    std::u16string pathOf(std::u16string_view name) const;

    std::u16string folder_;
};

}  // namespace tovan
