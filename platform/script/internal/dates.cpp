/*
 * Implements the date and time functions of the language and writes dates as text. A Date is a
 * double that counts days, with the time of day as its fraction. To read or change parts of it,
 * the code rounds it to whole seconds, turns these into a SYSTEMTIME and goes back through
 * dateOf(). Intervals are either a number of months or a number of seconds, and DateAdd and
 * DateDiff take a different path for each.
 */
#include "platform/script/internal/dates.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "platform/base/locale.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/script/internal/built_ins.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

using Arguments = std::span<const Value>;

constexpr LONG kSecondsPerDay = 24 * 60 * 60;
// Day 0 of the count, so 1.5 is noon on 31 December 1899.
constexpr std::chrono::sys_days kFirstDay = std::chrono::year(1899) / 12 / 30;

[[noreturn]] void failArgument() {
    fail(Fault::badArgument, u"Invalid argument");
}

/// Whole ones, since that day.
std::int64_t secondsOf(Date date) {
    // Most times have no exact fraction of a day, so cutting off instead of rounding could lose a
    // second.
    const double seconds = std::nearbyint(date.days * kSecondsPerDay);
    // Keeps huge values away from the cast, which is undefined for a double that does not fit.
    if (std::fabs(seconds) > 1e12) failArgument();
    return static_cast<std::int64_t>(seconds);
}
Date dateOfSeconds(std::int64_t seconds) {
    return {static_cast<double>(seconds) / kSecondsPerDay};
}

// Goes through Unix time, which is negative for dates before 1970. Anything before 1601, where
// FILETIME begins, fails as a bad argument.
SYSTEMTIME calendar(Date date) {
    const std::chrono::sys_seconds time = kFirstDay + std::chrono::seconds(secondsOf(date));
    const auto result = FileTimeToSystemTime(fromUnixTime(time.time_since_epoch().count()));
    if (!result || result->year < 1601) failArgument();
    return *result;
}

Date dateOf(const SYSTEMTIME& time) {
    const auto file = SystemTimeToFileTime(time);
    if (!file) failArgument();
    const std::chrono::sys_seconds seconds{std::chrono::seconds(toUnixTime(*file))};
    return dateOfSeconds((seconds - kFirstDay).count());
}

/// Months and days may lie beyond their year and month: day 0 is the last of the month before.
Date dateOf(LONG year, LONG month, LONG day) {
    using namespace std::chrono;
    // 100,000 months are about 8,333 years, so the year computed below stays within what
    // std::chrono::year can hold.
    if (year < 1601 || year > 9999 || std::abs(month) > 100'000) failArgument();
    // Month 14 of 2024 becomes February 2025, and month 0 the December before. Days are added to
    // the first of that month, so dateOf(2024, 3, 0) is 29 February 2024.
    const year_month first = std::chrono::year(year) / January + months(month - 1);
    return {static_cast<double>((sys_days(first / 1) + days(day - 1) - kFirstDay).count())};
}

// Reading the clock

Date now() {
    return dateOf(GetLocalTime());
}
// Rounds down, not toward zero, so -1.25 gives -2 and the time left over is never negative.
Date withoutTime(Date date) {
    return {std::floor(date.days)};
}

// One instance for each field of SYSTEMTIME, so that Day, Hour and the others share this code.
template <WORD SYSTEMTIME::*field>
Value part(Arguments given) {
    return LONG{calendar({realOf(given[0])}).*field};
}

// Intervals

struct Interval {
    std::u16string_view name;
    // Exactly one of months and seconds is not 0; months have no fixed length and so cannot be
    // given in seconds.
    LONG months;
    LONG seconds;
};
constexpr Interval kIntervals[] = {
    {u"yyyy", 12, 0},
    {u"q", 3, 0},
    {u"m", 1, 0},
    {u"d", 0, kSecondsPerDay},
    {u"y", 0, kSecondsPerDay},
    {u"h", 0, 3600},
    {u"n", 0, 60},
    {u"s", 0, 1},
    {u"ww", 0, 7 * kSecondsPerDay},
};

const Interval& intervalOf(const Value& name) {
    const auto* const found = std::ranges::find(kIntervals, toLower(textOf(name)), &Interval::name);
    if (found == std::end(kIntervals)) failArgument();
    return *found;
}

/// DateAdd(interval, count, date). A day that the month lacks becomes its last.
Value dateAdd(Arguments given) {
    const Interval& interval = intervalOf(given[0]);
    // The product is taken in 64 bits: ten million weeks are about 6e12 seconds, too many for a
    // LONG.
    const LONG count = within(given[1], -10'000'000, 10'000'000);
    const Date date{realOf(given[2])};
    if (interval.months == 0)
        return dateOfSeconds(secondsOf(date) + std::int64_t{count} * interval.seconds);
    const SYSTEMTIME from = calendar(date);
    // The tighter bound keeps the product within a LONG, at most 1,200,000 even for years.
    const LONG month = from.month + within(count, -100'000, 100'000) * interval.months;
    // Day 0 of the month after is the last day of the month wanted.
    const Date last = dateOf(from.year, month + 1, 0);
    // For 31 January 2024 plus one month, day 31 of February runs over to 2 March, and the smaller
    // of the two is 29 February. The time of day is added again below.
    const double day = std::min(dateOf(from.year, month, from.day).days, last.days);
    return Date{day + date.days - withoutTime(date).days};
}

/// DateDiff(interval, from, to): how many borders between such intervals lie between them.
Value dateDiff(Arguments given) {
    // Each date gets the number of the interval it lies in, and the result is the difference of
    // the two. From 31 December 2023 to 1 January 2024 is one year, 2024 - 2023, though only a day
    // has passed.
    const Interval& interval = intervalOf(given[0]);
    const auto number = [&](const Value& value) -> std::int64_t {
        const Date date{realOf(value)};
        // Weeks begin on Sunday, as the second day did.
        const LONG offset = interval.name == u"ww" ? kSecondsPerDay : 0;
        // Rounding down keeps the numbering even for dates before day 0. For weeks, 6 January 2024
        // is day 45297 and gives 45296 / 7 = 6470, while the Sunday after it gives 45297 / 7 =
        // 6471, so one border lies between them.
        if (interval.months == 0)
            return static_cast<std::int64_t>(
                std::floor(static_cast<double>(secondsOf(date) - offset) / interval.seconds));
        const SYSTEMTIME time = calendar(date);
        // Months counted through all years, then grouped: for quarters, March 2024 gives 24290 / 3
        // = 8096 and April 24291 / 3 = 8097.
        return (time.year * 12 + time.month - 1) / interval.months;
    };
    // A difference in seconds can be too large for a LONG, so it is passed on as a double.
    return numberFrom(static_cast<double>(number(given[2]) - number(given[1])));
}

constexpr BuiltIn kDateFunctions[] = {
    {u"date", 0, 0, [](Arguments) { return Value(withoutTime(now())); }},
    {u"dateadd", 3, 3, dateAdd},
    {u"datediff", 3, 3, dateDiff},
    {u"dateserial", 3, 3,
     [](Arguments given) {
         return Value(dateOf(numberOf(given[0]), numberOf(given[1]),
                             within(given[2], -1'000'000, 1'000'000)));
     }},
    {u"day", 1, 1, part<&SYSTEMTIME::day>},
    {u"hour", 1, 1, part<&SYSTEMTIME::hour>},
    {u"minute", 1, 1, part<&SYSTEMTIME::minute>},
    {u"month", 1, 1, part<&SYSTEMTIME::month>},
    {u"now", 0, 0, [](Arguments) { return Value(now()); }},
    {u"second", 1, 1, part<&SYSTEMTIME::second>},
    {u"time", 0, 0, [](Arguments) { return Value(Date{now().days - withoutTime(now()).days}); }},
    {u"timer", 0, 0,
     [](Arguments) {
         // Read once, so that all the fields belong to the same moment.
         const SYSTEMTIME time = GetLocalTime();
         return Value(time.hour * 3600 + time.minute * 60 + time.second +
                      time.milliseconds / 1000.0);
     }},
    {u"timeserial", 3, 3,
     [](Arguments given) {
         // Parts may be negative or too large and simply add up: TimeSerial(1, -15, 0) is 3600 -
         // 900 = 2700 seconds, or 0:45. The 64 bits keep large hours from overflowing.
         return Value(dateOfSeconds(std::int64_t{numberOf(given[0])} * 3600 +
                                    std::int64_t{numberOf(given[1])} * 60 + numberOf(given[2])));
     }},
    {u"weekday", 1, 1,
     [](Arguments given) { return Value(LONG{calendar({realOf(given[0])}).dayOfWeek} + 1); }},
    {u"year", 1, 1, part<&SYSTEMTIME::year>},
};

}  // namespace

std::span<const BuiltIn> dateFunctions() {
    return kDateFunctions;
}

// 1.0 gives just a date, 0.5 just a time and 1.5 both with a space between. 0 has neither part and
// is written as the time of midnight, so the text is not left empty.
std::u16string textOfDate(Date date) {
    const SYSTEMTIME time = calendar(date);
    const bool hasDay = withoutTime(date).days != 0;
    const bool hasTime = time.hour || time.minute || time.second;
    std::u16string text = hasDay ? GetDateFormat(time) : u"";
    if (hasDay && hasTime) text += u' ';
    return hasTime || !hasDay ? text + GetTimeFormat(time) : text;
}

}  // namespace tovan::script
