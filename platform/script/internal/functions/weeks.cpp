/*
 * Works out weekdays and week numbers for a chosen first day of the week. weekOfYear finds the
 * year whose weeks a day belongs to by comparing it with the beginnings of first weeks, then
 * counts weeks from there.
 */
#include "platform/script/internal/functions/weeks.h"

#include "platform/script/internal/session.h"

namespace tovan::script {
namespace {

/// May lie in the year before.
Date beginOfFirstWeek(LONG year, LONG firstWeekday, FirstWeek firstWeek) {
    const Date january = dateOf(year, 1, 1);
    // How many days of that week lie in the old year.
    const LONG missingDays = weekdayOf(january, firstWeekday) - 1;
    const LONG mostMissing = firstWeek == FirstWeek::whole          ? 0
                             : firstWeek == FirstWeek::withFourDays ? 3
                                                                    : 6;
    // 1 January 2021 was a Friday, so with Monday first 4 days are missing. withFourDays allows 3,
    // so the first week begins 7 days later, on 4 January.
    return {january.days - missingDays + (missingDays > mostMissing ? 7 : 0)};
}

}  // namespace

LONG firstWeekday(Arguments given, std::size_t place, LONG usual) {
    const LONG first = given.has(place) ? within(given[place], 0, 7) : usual;
    return first ? first : LONG{session().locale.firstWeekday()};
}

LONG weekdayOf(Date date, LONG firstWeekday) {
    // dayOfWeek counts from 0 for Sunday. With Monday first, Sunday gives (0 + 8 - 2) % 7 + 1 = 7.
    return (calendarOf(date).dayOfWeek + 8 - firstWeekday) % 7 + 1;
}

LONG weekOfYear(Date date, LONG firstWeekday, FirstWeek firstWeek) {
    const Date day = withoutTime(date);
    LONG year = calendarOf(day).year;
    // The weeks before the first of January belong to the old year, unless that day has its own.
    const bool canBeNextYears = firstWeek != FirstWeek::withFirstOfJanuary;
    if (canBeNextYears && day.days >= beginOfFirstWeek(year + 1, firstWeekday, firstWeek).days)
        ++year;
    else if (day.days < beginOfFirstWeek(year, firstWeekday, firstWeek).days)
        --year;
    const Date begin = beginOfFirstWeek(year, firstWeekday, firstWeek);
    return static_cast<LONG>(day.days - begin.days) / 7 + 1;
}

}  // namespace tovan::script
