#pragma once

#include <array>
#include <string>
#include <vector>

#include "launcher/hubapi/interfaces/schedule_interfaces.h"
#include "platform/scheduler/trigger.h"

namespace tovan::launcher {

/// A schedule as plug-ins describe it.
struct Schedule {
    /// The three words mean what the schedule's type says, so each repeat overwrites the others.
    struct Repeat {
        std::array<WORD, 3> words{};

        WORD& interval() { return words[0]; }
        WORD& week() { return words[0]; }
        WORD& daysOfWeek() { return words[1]; }
        WORD& months() { return words[2]; }
        DWORD daysOfMonth() const { return MAKELONG(words[0], words[1]); }
        void setDaysOfMonth(DWORD days) { words = {LOWORD(days), HIWORD(days), months()}; }
    };

    LONG id = 0;
    std::u16string taskName;
    std::u16string componentId;
    std::vector<BYTE> customData;
    ScheduleTriggerFlags triggerOptions = STF_NotYetSet;

    ScheduleType type = ST_NotYetSet;
    ScheduleFlagType flags = SFT_NotYetSet;
    TriggerDate begin;
    TriggerDate end;
    WORD startHour = 0;
    WORD startMinute = 0;
    LONG repeatMinutes = 0;
    Repeat repeat;
};

/// Throws E_FAIL for a type that is bound to no time.
TASK_TRIGGER triggerOf(const Schedule& schedule);
/// With only its type and its times.
Schedule scheduleOf(const TASK_TRIGGER& trigger);

}  // namespace tovan::launcher
