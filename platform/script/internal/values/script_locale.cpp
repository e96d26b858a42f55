/*
 * Gives scripts the formats and names of a locale by way of ICU: dates, numbers, months, weekdays
 * and the order of a short date. A locale is found by number or name, or taken from the user's
 * settings, and its date formats are built once with it. They then serve for writing dates, for
 * the names and for the order of fields, while number formats and calendars are made anew for each
 * call.
 */
#include "platform/script/internal/values/script_locale.h"

#include <unicode/calendar.h>
#include <unicode/dcfmtsym.h>
#include <unicode/decimfmt.h>
#include <unicode/dtfmtsym.h>
#include <unicode/uloc.h>

#include <algorithm>
#include <array>

#include "platform/base/date_time_format.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"

/// Over ICU.
namespace tovan::script {
namespace {

constexpr DWORD kEnglish = 0x0409;

std::string nameOfLocale(DWORD id) {
    std::array<char, ULOC_FULLNAME_CAPACITY> name{};
    UErrorCode error = U_ZERO_ERROR;
    const auto length = uloc_getLocaleForLCID(id, name.data(), name.size(), &error);
    // An empty name tells the callers that ICU does not know the number.
    return U_SUCCESS(error) ? std::string(name.data(), static_cast<std::size_t>(length)) : "";
}

std::u16string textFrom(const icu::UnicodeString& text) {
    return {text.getBuffer(), static_cast<std::size_t>(text.length())};
}

/// ICU's own lists begin with an empty name for weekdays, not for months.
std::u16string nameIn(const icu::UnicodeString* names, std::int32_t count, int place) {
    // A place outside the list gives an empty text, so callers can pass a month or weekday
    // unchecked.
    return place >= 0 && place < count ? textFrom(names[place]) : u"";
}

constexpr auto widthOf(bool isShort) {
    return isShort ? icu::DateFormatSymbols::ABBREVIATED : icu::DateFormatSymbols::WIDE;
}

}  // namespace

/// Making one takes much longer than writing a date.
struct ScriptLocale::DateFormats {
    // The order must match DateStyle, whose value is the index into the array.
    explicit DateFormats(const icu::Locale& locale)
        : ofStyles{dateTimeFormat(icu::DateFormat::kFull, icu::DateFormat::kNone, locale),
                   dateTimeFormat(icu::DateFormat::kShort, icu::DateFormat::kNone, locale),
                   dateTimeFormat(icu::DateFormat::kNone, icu::DateFormat::kMedium, locale)} {}

    const icu::SimpleDateFormat& operator[](DateStyle style) const {
        return *ofStyles[static_cast<std::size_t>(style)];
    }
    const icu::DateFormatSymbols& symbols() const { return *ofStyles[0]->getDateFormatSymbols(); }

    /// In the order of DateStyle.
    const std::array<std::unique_ptr<icu::SimpleDateFormat>, 3> ofStyles;
};

// `dates_` reads `name_`, because the parameter has been moved from by then; `name_` has to be
// initialized first.
ScriptLocale::ScriptLocale(std::string name, DWORD id)
    : name_(std::move(name)),
      id_(id),
      dates_(std::make_shared<DateFormats>(icu::Locale(name_.c_str()))) {}

ScriptLocale::ScriptLocale() {
    const DWORD id = GetUserDefaultLCID();
    const std::string name = nameOfLocale(id);
    *this = name.empty() ? ScriptLocale(nameOfLocale(kEnglish), kEnglish) : ScriptLocale(name, id);
}

std::optional<ScriptLocale> ScriptLocale::find(DWORD id) {
    // 0 asks for the user's default.
    if (id == 0) return ScriptLocale();
    std::string name = nameOfLocale(id);
    if (name.empty()) return std::nullopt;
    return ScriptLocale(std::move(name), id);
}

std::optional<ScriptLocale> ScriptLocale::find(std::u16string_view name) {
    const icu::Locale locale = icu::Locale::createCanonical(toUtf8(name).c_str());
    // ICU makes a locale even from a name it does not know; the missing number is what shows that.
    // The canonical name is kept, not the one passed in.
    if (locale.getLCID() == 0) return std::nullopt;
    return ScriptLocale(locale.getName(), locale.getLCID());
}

std::u16string ScriptLocale::date(const SYSTEMTIME& date, DateStyle style) const {
    const auto steps = SystemTimeToFileTime(date);
    icu::UnicodeString text;
    // ICU counts in milliseconds, hence the factor. A date that cannot be converted leaves the
    // text empty.
    if (steps) (*dates_)[style].format(1000.0 * toUnixTime(*steps), text);
    return textFrom(text);
}

std::u16string ScriptLocale::number(double number, const NumberStyle& style) const {
    // Indexed by NumberKind, so the order must match it.
    constexpr UNumberFormatStyle kStyles[] = {UNUM_DECIMAL, UNUM_CURRENCY_ACCOUNTING, UNUM_PERCENT};
    constexpr int kUsualDecimals = 2;
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<icu::NumberFormat> made(icu::NumberFormat::createInstance(
        icu::Locale(name_.c_str()), kStyles[static_cast<std::size_t>(style.kind)], error));
    auto* const format = dynamic_cast<icu::DecimalFormat*>(made.get());
    // Covers both a failed creation, which leaves a null pointer, and a format of another class.
    if (!format) throw std::bad_alloc();

    // A currency without a given number of decimals keeps its own, such as none for yen; other
    // kinds get 2, so 1234.5 ends in two digits.
    const bool hasOwnDecimals = style.kind == NumberKind::currency && !style.decimals;
    if (!hasOwnDecimals) {
        format->setMinimumFractionDigits(style.decimals.value_or(kUsualDecimals));
        format->setMaximumFractionDigits(style.decimals.value_or(kUsualDecimals));
    }
    // ICU would otherwise round halves to the even digit: 0.125 with two decimals is to give 0.13,
    // not 0.12.
    format->setRoundingMode(icu::DecimalFormat::kRoundHalfUp);
    format->setMinimumIntegerDigits(style.leadingZero.value_or(true));
    if (style.groups) format->setGroupingUsed(*style.groups);
    // Builds the negative form around the positive one, so that a currency or percent sign
    // survives: with "$" in front, -5 becomes "($5.00)" or "-$5.00". Left unset, the locale's own
    // form stays.
    if (style.parentheses) {
        icu::UnicodeString before, after;
        format->getPositivePrefix(before);
        format->getPositiveSuffix(after);
        format->setNegativePrefix((*style.parentheses ? u"(" : u"-") + before);
        format->setNegativeSuffix(*style.parentheses ? after + u")" : after);
    }
    icu::UnicodeString text;
    format->format(number, text);
    return textFrom(text);
}

std::u16string ScriptLocale::monthName(int month, bool isShort) const {
    std::int32_t count = 0;
    const auto* const names =
        dates_->symbols().getMonths(count, icu::DateFormatSymbols::STANDALONE, widthOf(isShort));
    return nameIn(names, count, month - 1);
}

std::u16string ScriptLocale::weekdayName(int day, bool isShort) const {
    std::int32_t count = 0;
    const auto* const names =
        dates_->symbols().getWeekdays(count, icu::DateFormatSymbols::STANDALONE, widthOf(isShort));
    // No shift as for months: the empty name at the front makes 1 Sunday.
    return nameIn(names, count, day);
}

int ScriptLocale::firstWeekday() const {
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<icu::Calendar> calendar(
        icu::Calendar::createInstance(icu::Locale(name_.c_str()), error));
    return calendar ? calendar->getFirstDayOfWeek(error) : UCAL_SUNDAY;
}

// Keeps the first occurrence of each field letter in the short date pattern: "M/d/yy" gives "mdy"
// and "dd.MM.y" gives "dmy". DateReader tries its numbers in this order first.
std::u16string ScriptLocale::dateOrder() const {
    icu::UnicodeString pattern;
    (*dates_)[DateStyle::shortDate].toPattern(pattern);
    std::u16string order;
    for (const char16_t letter : toLower(textFrom(pattern))) {
        const bool isField = letter == u'd' || letter == u'm' || letter == u'y';
        if (isField && order.find(letter) == order.npos) order += letter;
    }
    return order;
}

}  // namespace tovan::script
