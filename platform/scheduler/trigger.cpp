/*
 * Turns a trigger in local time into moments in UTC by walking the calendar day by day.
 * nextRunTime() has runsOn() pick the days and firstRunAfter() find the moment among that day's
 * run and its repetitions, while toUtc() settles the hours that a change of summer time skips or
 * repeats. isValid() has to come first, since the helpers divide by the interval and take the
 * dates as existing.
 */
#include "platform/scheduler/trigger.h"

#include <algorithm>
#include <chrono>

namespace tovan {
namespace {

using namespace std::chrono;

constexpr FILETIME kMinute = 60 * 10'000'000ull;
constexpr DWORD kMinutesOfDay = 24 * 60;
constexpr FILETIME kDay = kMinutesOfDay * kMinute;
constexpr sys_days kFirstDay = year{1601} / January / 1;

year_month_day dateOf(const TriggerDate& date) {
    return year{date.year} / month{date.month} / day{date.day};
}

bool exists(const TriggerDate& date) {
    // The ranges are checked before dateOf(), because the month and day types of std::chrono are
    // made for values up to 255. A 0 or a 30th of February is left to ok(). With years after 1601,
    // toUtc() can subtract a day without going below zero.
    return date.year > 1601 && date.year <= 9999 && date.month <= 12 && date.day <= 31 &&
           dateOf(date).ok();
}

FILETIME midnightOf(sys_days day) {
    return static_cast<FILETIME>((day - kFirstDay).count()) * kDay;
}

/// Of a time that the clock shows twice, the first. LocalFileTimeToFileTime() may give either.
FILETIME toUtc(FILETIME local) {
    const auto withOffsetAt = [&](FILETIME moment) {
        return local - (FileTimeToLocalFileTime(moment) - moment);
    };
    // The offsets of a day earlier and a day later lie on both sides of a change. For 2:30 on 29
    // March 2009 in Central Europe neither converts back, and the earlier offset gives 1:30 UTC,
    // shown as 3:30. On 25 October both do, and `before` is the first.
    const FILETIME before = withOffsetAt(local - kDay);
    const FILETIME behind = withOffsetAt(local + kDay);
    const auto fits = [&](FILETIME utc) { return FileTimeToLocalFileTime(utc) == local; };
    return fits(before) || !fits(behind) ? before : behind;
}

bool hasBit(DWORD bits, unsigned number) {
    return bits >> number & 1;
}

bool isInWeek(const year_month_day& date, WORD week) {
    if (week == TASK_LAST_WEEK) {
        return year_month_day(sys_days(date) + weeks{1}).month() != date.month();
    }
    // The 8th to the 14th are week 2: (14 - 1) / 7 + 1 = 2.
    return (unsigned(date.day()) - 1) / 7 + 1 == week;
}

bool runsOn(const TASK_TRIGGER& trigger, sys_days day) {
    const sys_days begin = dateOf(trigger.begin);
    const year_month_day date = day;
    const bool onWeekday = hasBit(trigger.daysOfWeek, weekday(day).c_encoding());
    const bool inMonth = hasBit(trigger.months, unsigned(date.month()) - 1);
    switch (trigger.type) {
        case TASK_TIME_TRIGGER_ONCE:
            return day == begin;
        case TASK_TIME_TRIGGER_DAILY:
            return (day - begin).count() % trigger.interval == 0;
        case TASK_TIME_TRIGGER_WEEKLY: {
            // Weeks count from the Sunday on or before `begin`, so the rest of its own week is
            // week 0.
            const sys_days firstSunday = begin - (weekday(begin) - Sunday);
            return onWeekday && (day - firstSunday).count() / 7 % trigger.interval == 0;
        }
        case TASK_TIME_TRIGGER_MONTHLYDATE:
            return inMonth && hasBit(trigger.daysOfMonth, unsigned(date.day()) - 1);
        case TASK_TIME_TRIGGER_MONTHLYDOW:
            return inMonth && onWeekday && isInWeek(date, trigger.whichWeek);
    }
    return false;
}

/// Among the run of that day and its repetitions.
std::optional<FILETIME> firstRunAfter(const TASK_TRIGGER& trigger, sys_days day, FILETIME after) {
    const FILETIME local =
        midnightOf(day) + (trigger.startHour * 60u + trigger.startMinute) * kMinute;
    const FILETIME start = toUtc(local);
    if (start > after) return start;
    if (trigger.minutesInterval == 0) return std::nullopt;
    const FILETIME step = trigger.minutesInterval * kMinute;
    // Strictly later than `after`: from 8:00 in steps of 10 hours, an `after` of 18:00 gives (10 /
    // 10 + 1) * 10 = 20 hours, so 4:00.
    const FILETIME next = start + ((after - start) / step + 1) * step;
    // The end is converted from local time, so 1440 minutes reach exactly to the next day's start
    // even when the day has 23 or 25 hours.
    if (next >= toUtc(local + trigger.minutesDuration * kMinute)) return std::nullopt;
    return next;
}

// An interval of 0 would be a division by zero in runsOn(), and a trigger without days would be
// searched for through years in vain.
bool hasDays(const TASK_TRIGGER& trigger) {
    const bool weekdays = trigger.daysOfWeek & 0x7F;
    const bool months = trigger.months & 0xFFF;
    switch (trigger.type) {
        case TASK_TIME_TRIGGER_ONCE:
            return true;
        case TASK_TIME_TRIGGER_DAILY:
            return trigger.interval > 0;
        case TASK_TIME_TRIGGER_WEEKLY:
            return trigger.interval > 0 && weekdays;
        case TASK_TIME_TRIGGER_MONTHLYDATE:
            return months && (trigger.daysOfMonth & 0x7FFFFFFF);
        case TASK_TIME_TRIGGER_MONTHLYDOW:
            return months && weekdays && trigger.whichWeek >= 1 &&
                   trigger.whichWeek <= TASK_LAST_WEEK;
    }
    return false;
}

}  // namespace

bool isValid(const TASK_TRIGGER& trigger) {
    return exists(trigger.begin) && (!trigger.hasEnd || exists(trigger.end)) &&
           trigger.startHour < 24 && trigger.startMinute < 60 &&
           trigger.minutesDuration <= kMinutesOfDay && trigger.minutesInterval <= INT32_MAX &&
           hasDays(trigger);
}

FILETIME steadyStep(const TASK_TRIGGER& trigger) {
    const bool isEachDay = trigger.type == TASK_TIME_TRIGGER_DAILY && trigger.interval == 1;
    const bool isSteady = isEachDay && !trigger.hasEnd && trigger.minutesDuration == kMinutesOfDay;
    return isSteady ? trigger.minutesInterval * kMinute : 0;
}

std::optional<FILETIME> nextRunTime(const TASK_TRIGGER& trigger, FILETIME after) {
    if (!isValid(trigger)) return std::nullopt;
    // Yesterday's repetitions may reach into today.
    const sys_days yesterday = kFirstDay + days(FileTimeToLocalFileTime(after) / kDay) - days{1};
    const sys_days first = std::max(yesterday, sys_days(dateOf(trigger.begin)));
    // A 29th of February may be eight years away.
    sys_days last = first + days{8 * 366} + weeks{trigger.interval};
    if (trigger.hasEnd) last = std::min(last, sys_days(dateOf(trigger.end)));

    // Repetitions end at the latest when the next day's run could start, so the first run found in
    // order of days is the earliest.
    for (sys_days day = first; day <= last; day += days{1}) {
        if (!runsOn(trigger, day)) continue;
        const std::optional<FILETIME> run = firstRunAfter(trigger, day, after);
        if (!run) continue;
        // Repetitions of the last day may reach past its midnight, and those are cut off.
        return FileTimeToLocalFileTime(*run) < midnightOf(last + days{1}) ? run : std::nullopt;
    }
    return std::nullopt;
}

}  // namespace tovan
