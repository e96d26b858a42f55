/*
 * Writes numbers, dates and names of months and weekdays as the session's locale has them, and
 * lets a script read or change that locale. The formatting functions check their arguments and
 * leave the wording to session().locale. Because setLocale replaces that shared object, it affects
 * the calls that come after it. Optional settings travel as std::optional, where an empty one
 * leaves the choice to the locale.
 */
#include "platform/base/format.h"
#include "platform/script/internal/functions/built_ins.h"
#include "platform/script/internal/functions/weeks.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/session.h"
#include "platform/script/internal/values/dates.h"

/// Texts as people of a country write them.
namespace tovan::script {
namespace {

using DateStyle = ScriptLocale::DateStyle;
using NumberKind = ScriptLocale::NumberKind;

/// SetLocale([number or name]): the number of the one before.
Value setLocale(Arguments given) {
    // Read before the change, because the result is the former locale.
    const auto id = static_cast<LONG>(session().locale.id());
    const auto chosen = given[0].get<Text>()
                            ? ScriptLocale::find(*given[0].get<Text>())
                            : ScriptLocale::find(static_cast<DWORD>(within(given[0], 0)));
    // Fails before the session is touched, so an unknown locale leaves the old one in force.
    if (!chosen) fail(Fault::unknownLocale);
    session().locale = *chosen;
    return id;
}

/// vbTrue, vbFalse, or vbUseDefault for what is usual.
std::optional<bool> choice(Arguments given, std::size_t place) {
    // A missing argument counts as -2, so the locale can't tell it from an explicit vbUseDefault.
    const LONG answer = given.has(place) ? within(given[place], -2, 0) : -2;
    return answer == -2 ? std::nullopt : std::optional(answer != 0);
}

/// Format...(number [, decimals [, leading zero [, parentheses [, groups]]]])
template <NumberKind kind>
Value formatNumber(Arguments given) {
    constexpr LONG kMostDecimals = 99;
    // Here -1 is the mark for "not given" and becomes an empty optional below.
    const LONG decimals = given.has(1) ? within(given[1], -1, kMostDecimals) : -1;
    return session().locale.number(
        realOf(given[0]), {.kind = kind,
                           .decimals = decimals < 0 ? std::nullopt : std::optional(decimals),
                           .leadingZero = choice(given, 2),
                           .parentheses = choice(given, 3),
                           .groups = choice(given, 4)});
}

/// FormatDateTime(date [, vbGeneralDate to vbShortTime])
Value formatDateTime(Arguments given) {
    const Date date = dateOf(given[0]);
    const SYSTEMTIME time = calendarOf(date);
    // Without a second argument the general form in the default case is used.
    switch (given.has(1) ? within(given[1], 0, 4) : 0) {
        case 1:
            return session().locale.date(time, DateStyle::longDate);
        case 2:
            return session().locale.date(time, DateStyle::shortDate);
        case 3:
            return session().locale.date(time, DateStyle::longTime);
        case 4:
            // Two digits each, whatever the locale: five past nine gives "09:05".
            return format(u"%02u:%02u", time.hour, time.minute);
        default:
            return writeDate(date);
    }
}

/// MonthName(month [, whether it is short])
Value monthName(Arguments given) {
    return session().locale.monthName(within(given[0], 1, 12), truthOf(given[1]));
}

/// WeekdayName(day [, whether it is short [, first day of the week]])
Value weekdayName(Arguments given) {
    // The last 0 makes the locale's first day the usual one here, where the declaration's own
    // default would be Sunday.
    const LONG first = firstWeekday(given, 2, 0);
    // Turns a day counted from the chosen first day into one counted from Sunday. With Monday
    // first (2), day 1 gives 1 % 7 + 1 = 2, Monday, and day 7 gives 7 % 7 + 1 = 1, Sunday.
    const LONG day = (within(given[0], 1, 7) + first - 2) % 7 + 1;
    return session().locale.weekdayName(day, truthOf(given[1]));
}

constexpr BuiltIn kLocaleFunctions[] = {
    {u"formatcurrency", 1, 5, formatNumber<NumberKind::currency>},
    {u"formatdatetime", 1, 2, formatDateTime},
    {u"formatnumber", 1, 5, formatNumber<NumberKind::plain>},
    {u"formatpercent", 1, 5, formatNumber<NumberKind::percent>},
    {u"getlocale", 0, 0, [](Arguments) { return Value(static_cast<LONG>(session().locale.id())); }},
    {u"monthname", 1, 2, monthName},
    {u"setlocale", 0, 1, setLocale},
    {u"weekdayname", 1, 3, weekdayName},
};

}  // namespace

std::span<const BuiltIn> localeFunctions() {
    return kLocaleFunctions;
}

}  // namespace tovan::script
