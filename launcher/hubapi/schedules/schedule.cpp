#include "launcher/hubapi/schedules/schedule.h"

namespace tovan::launcher {
namespace {

constexpr DWORD kMinutesOfDay = 24 * 60;

}  // namespace

TASK_TRIGGER triggerOf(const Schedule& schedule) {
    TASK_TRIGGER trigger{.begin = schedule.begin,
                         .end = schedule.end,
                         .hasEnd = !(schedule.flags & SFT_NoEndDate),
                         .startHour = schedule.startHour,
                         .startMinute = schedule.startMinute};
    Schedule::Repeat repeat = schedule.repeat;
    switch (schedule.type) {
        case ST_EveryXXMinutes:
            trigger.type = TASK_TIME_TRIGGER_DAILY;
            trigger.interval = 1;
            trigger.minutesInterval = static_cast<DWORD>(schedule.repeatMinutes);
            trigger.minutesDuration = kMinutesOfDay;
            break;
        case ST_Daily:
            trigger.type = TASK_TIME_TRIGGER_DAILY;
            trigger.interval = repeat.interval();
            break;
        case ST_Weekly:
            trigger.type = TASK_TIME_TRIGGER_WEEKLY;
            trigger.interval = repeat.interval();
            trigger.daysOfWeek = repeat.daysOfWeek();
            break;
        case ST_MonthlyDate:
            trigger.type = TASK_TIME_TRIGGER_MONTHLYDATE;
            trigger.daysOfMonth = repeat.daysOfMonth();
            trigger.months = repeat.months();
            break;
        case ST_MonthlyDOW:
            trigger.type = TASK_TIME_TRIGGER_MONTHLYDOW;
            trigger.whichWeek = repeat.week();
            trigger.daysOfWeek = repeat.daysOfWeek();
            trigger.months = repeat.months();
            break;
        case ST_AtSystemStart:
        case ST_AtLogon:
            throw E_FAIL;
        default:
            break;
    }
    return trigger;
}

Schedule scheduleOf(const TASK_TRIGGER& trigger) {
    Schedule schedule{.flags = trigger.hasEnd ? SFT_NotYetSet : SFT_NoEndDate,
                      .begin = trigger.begin,
                      .end = trigger.end,
                      .startHour = trigger.startHour,
                      .startMinute = trigger.startMinute};
    Schedule::Repeat& repeat = schedule.repeat;
    switch (trigger.type) {
        case TASK_TIME_TRIGGER_ONCE:
            schedule.type = ST_Once;
            break;
        case TASK_TIME_TRIGGER_DAILY:
            if (trigger.minutesInterval != 0) {
                schedule.type = ST_EveryXXMinutes;
                schedule.repeatMinutes = static_cast<LONG>(trigger.minutesInterval);
            } else {
                schedule.type = ST_Daily;
                repeat.interval() = trigger.interval;
            }
            break;
        case TASK_TIME_TRIGGER_WEEKLY:
            schedule.type = ST_Weekly;
            repeat.interval() = trigger.interval;
            repeat.daysOfWeek() = trigger.daysOfWeek;
            break;
        case TASK_TIME_TRIGGER_MONTHLYDATE:
            schedule.type = ST_MonthlyDate;
            repeat.setDaysOfMonth(trigger.daysOfMonth);
            repeat.months() = trigger.months;
            break;
        case TASK_TIME_TRIGGER_MONTHLYDOW:
            schedule.type = ST_MonthlyDOW;
            repeat.week() = trigger.whichWeek;
            repeat.daysOfWeek() = trigger.daysOfWeek;
            repeat.months() = trigger.months;
            break;
    }
    return schedule;
}

}  // namespace tovan::launcher
