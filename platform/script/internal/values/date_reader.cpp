/*
 * Reads a date, a time or both from free text. One pass over the text sorts its parts into
 * numbers, the name of a month and a time of day, without deciding which number is the day, month
 * or year. After that the numbers are tried in several orders, that of the locale first, until one
 * makes a date in the calendar. The day and the time are added up at the end, as days and a
 * fraction.
 */
#include <algorithm>

#include "platform/base/text.h"
#include "platform/script/internal/values/dates.h"

namespace tovan::script {
namespace {

/// The numbers and names of a date, until it is known which is which.
class DateReader {
  public:
    DateReader(std::u16string_view text, const ScriptLocale& locale)
        : rest_(text), locale_(locale) {}

    // Uses up the text, hence only for a temporary. Each round must take a number, a time or a
    // month, or the whole text is refused. A time alone gives a date whose day is 0, and a blank
    // text gives none.
    std::optional<Date> read() && {
        while (skipBlanks(), !rest_.empty()) {
            if (!(isDigit(rest_.front()) ? takeNumber() : takeMonth())) return std::nullopt;
        }
        if (numbers_.empty() && !month_) return time_;
        const auto day = findDay();
        if (!day) return std::nullopt;
        return Date{day->days + time_.value_or(Date()).days};
    }

  private:
    static bool isDigit(char16_t c) { return c >= u'0' && c <= u'9'; }
    static bool isSeparator(char16_t c) { return c == u'/' || c == u'-' || c == u'.' || c == u','; }

    void skipBlanks() { rest_ = trim(rest_); }
    bool take(std::u16string_view start) {
        const bool found = startsWithIgnoringCase(rest_, start);
        if (found) rest_.remove_prefix(start.size());
        return found;
    }
    std::u16string_view takeWhile(auto belongs) {
        const std::u16string_view taken(rest_.begin(), std::ranges::find_if_not(rest_, belongs));
        rest_.remove_prefix(taken.size());
        return taken;
    }
    /// After a separator something must follow.
    bool takeSeparator() {
        skipBlanks();
        if (rest_.empty() || !isSeparator(rest_.front())) return true;
        rest_.remove_prefix(1);
        return !trim(rest_).empty();
    }

    std::optional<LONG> digits() {
        constexpr std::size_t kMostDigits = 4;
        const std::u16string_view found = takeWhile(isDigit);
        // More than four digits are refused, so "20240228" is no date, and what is accepted fits a
        // WORD later.
        return found.size() <= kMostDigits ? parseNumber(found) : std::nullopt;
    }

    bool takeNumber() {
        const auto number = digits();
        if (!number) return false;
        // The colon must follow at once, while "am" or "pm" may come after blanks and makes a time
        // without minutes, as in "2 PM".
        if (take(u":")) return takeTime(*number, true);
        skipBlanks();
        if (startsWithIgnoringCase(rest_, u"am") || startsWithIgnoringCase(rest_, u"pm"))
            return takeTime(*number, false);
        numbers_.push_back(*number);
        return takeSeparator();
    }

    bool takeTime(LONG hour, bool hasMinutes) {
        // 60 stands for digits that cannot be read and is refused by the range test below, like a
        // real 60.
        const LONG minute = hasMinutes ? digits().value_or(60) : 0;
        const LONG second = hasMinutes && take(u":") ? digits().value_or(60) : 0;
        skipBlanks();
        const bool isMorning = take(u"am"), isAfternoon = !isMorning && take(u"pm");
        if (isMorning || isAfternoon) {
            if (hour < 1 || hour > 12) return false;
            // 12 AM becomes 0 and 12 PM stays 12, since 12 % 12 is 0; 2 PM becomes 14.
            hour = hour % 12 + (isAfternoon ? 12 : 0);
        }
        // A second time in the same text is refused too.
        if (time_ || hour > 23 || minute > 59 || second > 59) return false;
        time_ = dateOfSeconds((hour * 60 + minute) * 60 + second);
        return true;
    }

    /// Its first three letters are enough.
    bool takeMonth() {
        constexpr std::size_t kFewestLetters = 3;
        const std::u16string_view name =
            takeWhile([](char16_t c) { return !isDigit(c) && !isSeparator(c) && !isSpace(c); });
        if (month_ || name.size() < kFewestLetters) return false;
        static const auto english = ScriptLocale::find(u"en-us");
        for (LONG month = 1; month <= 12; ++month) {
            // The text must be the beginning of the full name, so "Sept" matches September, but
            // extra letters do not. The English names apply in every locale.
            if (startsWithIgnoringCase(locale_.monthName(month, false), name) ||
                startsWithIgnoringCase(english->monthName(month, false), name)) {
                month_ = month;
                return takeSeparator();
            }
        }
        return false;
    }

    /// In the order of the locale, else in any other that makes a date.
    std::optional<Date> findDay() const {
        const std::u16string usual = locale_.dateOrder();
        std::u16string swapped = usual;
        // The placeholder keeps the days apart from the months while the two trade places.
        std::ranges::replace(swapped, u'd', u'?');
        std::ranges::replace(swapped, u'm', u'd');
        std::ranges::replace(swapped, u'?', u'm');
        // The year may be missing, or else the day.
        for (const char16_t missing : {u'\0', u'y', u'd'}) {
            // For a locale with "mdy", "28/2/2024" fails as month 28 and succeeds in the swapped
            // order; "2024-02-28" needs "ymd". A month given by name takes no number, so "28
            // February" matches once the year is dropped and "February 2024" once the day is.
            for (std::u16string order : {usual, swapped, std::u16string(u"ymd")}) {
                std::erase(order, missing);
                if (month_) std::erase(order, u'm');
                if (const auto day = dayIn(order)) return day;
            }
        }
        return std::nullopt;
    }

    std::optional<Date> dayIn(std::u16string_view order) const {
        if (order.size() != numbers_.size()) return std::nullopt;
        // Parts without a number fall back to the current year, January or the first day.
        SYSTEMTIME date{
            .year = GetLocalTime().year, .month = static_cast<WORD>(month_.value_or(1)), .day = 1};
        for (std::size_t i = 0; i < order.size(); ++i) {
            const LONG number = numbers_[i];
            if (order[i] == u'y')
                date.year = static_cast<WORD>(wholeYear(number));
            else
                (order[i] == u'm' ? date.month : date.day) = static_cast<WORD>(number);
        }
        // The conversion refuses days that the calendar lacks, which sends findDay on to its next
        // order.
        if (!SystemTimeToFileTime(date)) return std::nullopt;
        return dateOf(date);
    }

    std::u16string_view rest_;
    const ScriptLocale& locale_;
    std::vector<LONG> numbers_;
    std::optional<LONG> month_;
    std::optional<Date> time_;
};

}  // namespace

std::optional<Date> readDate(std::u16string_view text, const ScriptLocale& locale) {
    return DateReader(text, locale).read();
}

}  // namespace tovan::script
