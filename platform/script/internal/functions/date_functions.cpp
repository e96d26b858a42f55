/*
 * Supplies the script's date and time functions as a table of names, argument limits and
 * functions. A Date counts days, with the time of day as the fraction, so most of the work is
 * arithmetic on that number or on the calendar fields taken from it. The interval functions first
 * find a row of kIntervals. Its months or seconds then decide between calendar arithmetic and
 * plain seconds, while weekdays and week numbers go to the helpers in weeks.h.
 */
#include <algorithm>
#include <cmath>

#include "platform/base/text.h"
#include "platform/script/internal/functions/built_ins.h"
#include "platform/script/internal/functions/weeks.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

Date now() {
    return dateOf(GetLocalTime());
}
// Leaves just the fraction: 2.75 becomes 0.75, which is 18:00. dateAdd uses this to put the time
// back after moving the day.
Date timeOf(Date date) {
    return {date.days - withoutTime(date).days};
}

template <WORD SYSTEMTIME::*field>
Value part(Arguments given) {
    // Null is answered before dateOf sees it, so it passes through as Null.
    return given[0].get<Null>() ? Value(Null()) : LONG{calendarOf(dateOf(given[0])).*field};
}

// Intervals

struct Interval {
    // In lower case, because intervalOf lowers the requested name before it compares.
    std::u16string_view name;
    /// Or of seconds, for shorter ones.
    LONG months;
    // Used when months is 0.
    LONG seconds;
    /// DatePart
    LONG (*part)(Date date);
};

constexpr std::u16string_view kWeekOfYear = u"ww";
constexpr std::u16string_view kWeekday = u"w";

// A quarter is (month + 2) / 3, so August gives 10 / 3 = 3. The two week rows have no function
// because their answer also depends on the first day of the week, which datePart has to read from
// the arguments.
constexpr Interval kIntervals[] = {
    {u"yyyy", 12, 0, [](Date date) { return LONG{calendarOf(date).year}; }},
    {u"q", 3, 0, [](Date date) { return (calendarOf(date).month + 2) / 3; }},
    {u"m", 1, 0, [](Date date) { return LONG{calendarOf(date).month}; }},
    {u"d", 0, kSecondsPerDay, [](Date date) { return LONG{calendarOf(date).day}; }},
    {u"y", 0, kSecondsPerDay,
     [](Date date) {
         const Date january = dateOf(calendarOf(date).year, 1, 1);
         // The first of January must give 1, hence the added day: the first of February is 31 days
         // later and gives 32.
         return static_cast<LONG>(withoutTime(date).days - january.days) + 1;
     }},
    {u"h", 0, 3600, [](Date date) { return LONG{calendarOf(date).hour}; }},
    {u"n", 0, 60, [](Date date) { return LONG{calendarOf(date).minute}; }},
    {u"s", 0, 1, [](Date date) { return LONG{calendarOf(date).second}; }},
    {kWeekday, 0, kSecondsPerDay, nullptr},
    {kWeekOfYear, 0, 7 * kSecondsPerDay, nullptr},
};

const Interval& intervalOf(const Value& name) {
    // The reference that is returned points into the constant table, so callers may keep it.
    const auto* const found = std::ranges::find(kIntervals, toLower(textOf(name)), &Interval::name);
    if (found == std::end(kIntervals)) fail(Fault::badArgument);
    return *found;
}

/// DateAdd(interval, count, date). A day that the month lacks becomes its last.
Value dateAdd(Arguments given) {
    const Interval& interval = intervalOf(given[0]);
    // Ten million weeks are about 6 * 10^12 seconds, too many for 32 bits, so the product below is
    // formed in 64.
    const LONG count = within(given[1], -10'000'000, 10'000'000);
    const Date date = dateOf(given[2]);
    if (interval.months == 0)
        return dateOfSeconds(secondsOf(date) + std::int64_t{count} * interval.seconds);
    const SYSTEMTIME from = calendarOf(date);
    // The tighter limit keeps the product small: 100,000 years are 1,200,000 months. The sum may
    // lie outside 1 to 12, and dateOf is relied on to carry it into other years.
    const LONG month = from.month + within(count, -100'000, 100'000) * interval.months;
    // Day 0 of the following month is the last day of this one. For 31 January 2023 plus one
    // month, the day itself would run over into March, so the smaller of the two dates, 28
    // February, is taken.
    const Date last = dateOf(from.year, month + 1, 0);
    const double day = std::min(dateOf(from.year, month, from.day).days, last.days);
    return Date{day + timeOf(date).days};
}

/// DateDiff(interval, from, to [, first day of the week]): how many borders between such intervals
/// lie between them. For weekdays it is how many weeks have passed.
Value dateDiff(Arguments given) {
    const Interval& interval = intervalOf(given[0]);
    const Date from = dateOf(given[1]), to = dateOf(given[2]);
    // Times are dropped first and the quotient is cut towards zero, so 13 days give 1 and -13 days
    // give -1.
    if (interval.name == kWeekday)
        return numberFrom(std::trunc((withoutTime(to).days - withoutTime(from).days) / 7));
    // The first of all days was a Saturday.
    const LONG offset = interval.name == kWeekOfYear ? firstWeekday(given, 3) * kSecondsPerDay : 0;
    // Numbers the interval in which a date lies, so that the difference of two numbers counts the
    // borders between them. From 23:59 on 31 December to 00:01 the next day is therefore 1 for
    // years, months and days alike. Rounding down, not towards zero, keeps this right before day
    // 0. For weeks the offset moves the border: with Sunday first it is one day, so day 0 falls in
    // week -1 and day 1 in week 0.
    const auto number = [&](Date date) -> std::int64_t {
        if (interval.months == 0)
            return static_cast<std::int64_t>(
                std::floor(static_cast<double>(secondsOf(date) - offset) / interval.seconds));
        const SYSTEMTIME time = calendarOf(date);
        // Counting months from 0 puts the borders in place: March 2024 gives 24290 / 3 = 8096 and
        // April 24291 / 3 = 8097.
        return (time.year * 12 + time.month - 1) / interval.months;
    };
    return numberFrom(static_cast<double>(number(to) - number(from)));
}

/// DatePart(interval, date [, first day of the week [, first week of the year]])
Value datePart(Arguments given) {
    const Interval& interval = intervalOf(given[0]);
    const Date date = dateOf(given[1]);
    if (interval.part) return interval.part(date);
    const LONG first = firstWeekday(given, 2);
    if (interval.name == kWeekday) return weekdayOf(date, first);
    // Both 0 and a missing argument end up as 1, so the cast below gets a value from 1 to 3, each
    // of which FirstWeek has.
    const LONG firstWeek = given.has(3) ? within(given[3], 0, 3) : 1;
    return weekOfYear(date, first, static_cast<FirstWeek>(std::max(firstWeek, 1)));
}

// Making dates

Value dateSerial(Arguments given) {
    const LONG year = wholeYear(within(given[0], 0, 9999));
    // The day may be zero or negative: as in dateAdd, day 0 is the last day of the month before.
    return dateOf(year, numberOf(given[1]), within(given[2], -1'000'000, 1'000'000));
}

Value timeSerial(Arguments given) {
    // Parts beyond their usual range carry over: 1 hour and 90 minutes are 9000 seconds, which is
    // 02:30.
    return dateOfSeconds(std::int64_t{numberOf(given[0])} * 3600 +
                         std::int64_t{numberOf(given[1])} * 60 + numberOf(given[2]));
}

Value timer(Arguments) {
    const SYSTEMTIME time = GetLocalTime();
    // Seconds since local midnight, with the milliseconds as the fraction: 01:02:03.500 gives
    // 3723.5.
    return time.hour * 3600 + time.minute * 60 + time.second + time.milliseconds / 1000.0;
}

// The two numbers are the fewest and the most arguments. The interpreter checks them before it
// calls, so a function needs has() just for its optional ones.
constexpr BuiltIn kDateFunctions[] = {
    {u"cdate", 1, 1, [](Arguments given) { return Value(dateOf(given[0])); }},
    {u"date", 0, 0, [](Arguments) { return Value(withoutTime(now())); }},
    {u"dateadd", 3, 3, dateAdd},
    {u"datediff", 3, 5, dateDiff},
    {u"datepart", 2, 4, datePart},
    {u"dateserial", 3, 3, dateSerial},
    {u"datevalue", 1, 1, [](Arguments given) { return Value(withoutTime(dateOf(given[0]))); }},
    {u"day", 1, 1, part<&SYSTEMTIME::day>},
    {u"hour", 1, 1, part<&SYSTEMTIME::hour>},
    {u"minute", 1, 1, part<&SYSTEMTIME::minute>},
    {u"month", 1, 1, part<&SYSTEMTIME::month>},
    {u"now", 0, 0, [](Arguments) { return Value(now()); }},
    {u"second", 1, 1, part<&SYSTEMTIME::second>},
    {u"time", 0, 0, [](Arguments) { return Value(timeOf(now())); }},
    {u"timer", 0, 0, timer},
    {u"timeserial", 3, 3, timeSerial},
    {u"timevalue", 1, 1, [](Arguments given) { return Value(timeOf(dateOf(given[0]))); }},
    {u"weekday", 1, 2,
     [](Arguments given) { return Value(weekdayOf(dateOf(given[0]), firstWeekday(given, 1))); }},
    {u"year", 1, 1, part<&SYSTEMTIME::year>},
};

}  // namespace

std::span<const BuiltIn> dateFunctions() {
    return kDateFunctions;
}

}  // namespace tovan::script
