#pragma once

#include <optional>

#include "platform/base/time.h"
#include "platform/script/internal/values/script_locale.h"
#include "platform/script/internal/values/values.h"

/// Dates as numbers, in the calendar and as texts. Those before 1601 are an invalid argument.
namespace tovan::script {

inline constexpr LONG kSecondsPerDay = 24 * 60 * 60;

/// Whole ones.
std::int64_t secondsOf(Date date);
Date dateOfSeconds(std::int64_t seconds);
Date withoutTime(Date date);

SYSTEMTIME calendarOf(Date date);
Date dateOf(const SYSTEMTIME& time);
/// Months and days may lie beyond their year and month: day 0 is the last of the month before.
Date dateOf(LONG year, LONG month, LONG day);

/// Two digits mean 1930 to 2029.
constexpr LONG wholeYear(LONG year) {
    return year >= 100 ? year : year < 30 ? 2000 + year : 1900 + year;
}

/// In the script's locale; without a day or without a time when that part is 0.
std::u16string writeDate(Date date);
/// The usual forms, such as "2/28/2024 2:30 PM", "2024-02-28", "28 February" and "14:30:05". The
/// locale has the order of day, month and year, and its names of months besides the English ones.
std::optional<Date> readDate(std::u16string_view text, const ScriptLocale& locale);

}  // namespace tovan::script
