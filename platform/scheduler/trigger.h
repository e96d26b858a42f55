#pragma once

#include <optional>

#include "platform/base/time.h"

namespace tovan {

enum TASK_TRIGGER_TYPE : WORD {
    TASK_TIME_TRIGGER_ONCE = 0,
    TASK_TIME_TRIGGER_DAILY = 1,
    TASK_TIME_TRIGGER_WEEKLY = 2,
    TASK_TIME_TRIGGER_MONTHLYDATE = 3,
    TASK_TIME_TRIGGER_MONTHLYDOW = 4,
};

inline constexpr WORD TASK_LAST_WEEK = 5;

struct TriggerDate {
    WORD year = 0;
    WORD month = 0;
    WORD day = 0;

    friend bool operator==(const TriggerDate&, const TriggerDate&) = default;
};

/// When a work item runs, in local time.
struct TASK_TRIGGER {
    TASK_TRIGGER_TYPE type = TASK_TIME_TRIGGER_ONCE;
    TriggerDate begin;
    /// The last day with runs, if `hasEnd`.
    TriggerDate end;
    bool hasEnd = false;
    WORD startHour = 0;
    WORD startMinute = 0;
    /// Each run is repeated every `minutesInterval` for `minutesDuration`; 0 for not at all.
    DWORD minutesInterval = 0;
    DWORD minutesDuration = 0;

    /// Daily: in days. Weekly: in weeks, which begin on Sunday.
    WORD interval = 0;
    /// Weekly, and monthly by day of the week. Bit 0 is Sunday.
    WORD daysOfWeek = 0;
    /// Monthly by date. Bit 0 is the first.
    DWORD daysOfMonth = 0;
    /// Monthly by day of the week: 1 to 4, or TASK_LAST_WEEK.
    WORD whichWeek = 0;
    /// Both monthly types. Bit 0 is January.
    WORD months = 0;

    friend bool operator==(const TASK_TRIGGER&, const TASK_TRIGGER&) = default;
};

/// Whether its dates and times exist, and it has what its type needs.
bool isValid(const TASK_TRIGGER& trigger);

/// The time between two runs of what is repeated day and night, at no time of day; else 0.
FILETIME steadyStep(const TASK_TRIGGER& trigger);

/// The first run later than `after`, both in UTC; nothing when there is none. A time that a change
/// to summer time skips runs that much later, and one that the change back repeats runs once.
std::optional<FILETIME> nextRunTime(const TASK_TRIGGER& trigger, FILETIME after);

}  // namespace tovan
