#pragma once

#include "platform/script/internal/values/dates.h"

namespace tovan::script {

/// The argument that tells the first day of the week, from 1 for Sunday; 0 is the locale's.
LONG firstWeekday(Arguments given, std::size_t place, LONG usual = 1);
/// From 1 for that first day.
LONG weekdayOf(Date date, LONG firstWeekday);
/// Which week of the year counts as the first.
enum class FirstWeek { withFirstOfJanuary = 1, withFourDays = 2, whole = 3 };
LONG weekOfYear(Date date, LONG firstWeekday, FirstWeek firstWeek);

}  // namespace tovan::script
