/*
 * Converts dates between a count of days with a fraction, whole seconds, calendar fields and text.
 * Conversions to and from the calendar go by way of Unix seconds and file times, shifted by the
 * distance to day 0. Writing takes the locale from the current session.
 */
#include "platform/script/internal/values/dates.h"

#include <chrono>
#include <cmath>

#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"

namespace tovan::script {
namespace {

constexpr std::chrono::sys_days kFirstDay = std::chrono::year(1899) / 12 / 30;

}  // namespace

std::int64_t secondsOf(Date date) {
    const double seconds = std::nearbyint(date.days * kSecondsPerDay);
    // Beyond that the years of files begin anew.
    constexpr double kMostSeconds = 5e11;
    // Must come before the cast, which is undefined for a double beyond 64 bits.
    if (std::fabs(seconds) > kMostSeconds) fail(Fault::badArgument);
    return static_cast<std::int64_t>(seconds);
}

Date dateOfSeconds(std::int64_t seconds) {
    return {static_cast<double>(seconds) / kSecondsPerDay};
}

Date withoutTime(Date date) {
    // Rounds down rather than towards 0, so that the time still counts forward from midnight:
    // -1.25 is day -2 at 18:00, not day -1.
    return {std::floor(date.days)};
}

SYSTEMTIME calendarOf(Date date) {
    const std::chrono::sys_seconds time = kFirstDay + std::chrono::seconds(secondsOf(date));
    const auto result = FileTimeToSystemTime(fromUnixTime(time.time_since_epoch().count()));
    if (!result || result->year < 1601) fail(Fault::badArgument);
    return *result;
}

Date dateOf(const SYSTEMTIME& time) {
    const auto file = SystemTimeToFileTime(time);
    if (!file) fail(Fault::badArgument);
    const std::chrono::sys_seconds seconds{std::chrono::seconds(toUnixTime(*file))};
    return dateOfSeconds((seconds - kFirstDay).count());
}

Date dateOf(LONG year, LONG month, LONG day) {
    using namespace std::chrono;
    if (year < 1601 || year > 9999 || month < -100'000 || month > 100'000) fail(Fault::badArgument);
    // Adding months carries into the year, so month 14 of 2023 is February 2024. The day is added
    // to the first of that month as a plain count: (2024, 3, 0) gives 29 February 2024.
    const year_month first = std::chrono::year(year) / January + months(month - 1);
    return {static_cast<double>((sys_days(first / 1) + days(day - 1) - kFirstDay).count())};
}

std::u16string writeDate(Date date) {
    using Style = ScriptLocale::DateStyle;
    const ScriptLocale& locale = session().locale;
    const SYSTEMTIME time = calendarOf(date);
    const bool hasDay = withoutTime(date).days != 0;
    const bool hasTime = time.hour || time.minute || time.second;
    std::u16string text = hasDay ? locale.date(time, Style::shortDate) : u"";
    if (hasDay && hasTime) text += u' ';
    // A date of exactly 0 has neither part and is written as midnight, so the text is not left
    // empty.
    return hasTime || !hasDay ? text + locale.date(time, Style::longTime) : text;
}

}  // namespace tovan::script
