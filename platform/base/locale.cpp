#include "platform/base/locale.h"

#include <unicode/coll.h>
#include <unicode/dcfmtsym.h>
#include <unicode/locid.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <memory>

#include "platform/base/date_time_format.h"
#include "platform/base/last_error.h"
#include "platform/base/sort_key.h"
#include "platform/base/text.h"

namespace tovan {
namespace {

/// The user's settings of one kind, such as "LC_TIME".
icu::Locale localeFor(const char* kind, std::string_view chosen) {
    std::string name(chosen);
    for (const char* variable : {"LC_ALL", kind, "LANG"}) {
        const char* value = std::getenv(variable);
        if (name.empty() && value) name = value;
    }
    // Machines without a language of their own say "C".
    const bool none = name.empty() || name == "C" || name.starts_with("C.") || name == "POSIX";
    return icu::Locale::createCanonical(none ? "en_US" : name.c_str());
}

std::u16string textOf(const icu::UnicodeString& text) {
    return std::u16string(text.getBuffer(), static_cast<std::size_t>(text.length()));
}

using Style = icu::DateFormat::EStyle;

std::unique_ptr<icu::Collator> collator(icu::Collator::ECollationStrength strength,
                                        const icu::Locale& locale) {
    UErrorCode error = U_ZERO_ERROR;
    std::unique_ptr<icu::Collator> collator(icu::Collator::createInstance(locale, error));
    if (!collator) throw std::bad_alloc();
    collator->setStrength(strength);
    collator->setAttribute(UCOL_NUMERIC_COLLATION, UCOL_ON, error);
    return collator;
}

struct UserLocale {
    explicit UserLocale(std::string_view chosen) {
        const icu::Locale numbers = localeFor("LC_NUMERIC", chosen);
        UErrorCode error = U_ZERO_ERROR;
        const icu::DecimalFormatSymbols symbols(numbers, error);
        using Symbols = icu::DecimalFormatSymbols;
        decimalSeparator = textOf(symbols.getConstSymbol(Symbols::kDecimalSeparatorSymbol));
        thousandsSeparator = textOf(symbols.getConstSymbol(Symbols::kGroupingSeparatorSymbol));

        const icu::Locale times = localeFor("LC_TIME", chosen);
        date = dateTimeFormat(Style::kShort, Style::kNone, times);
        time = dateTimeFormat(Style::kNone, Style::kShort, times);
        region = static_cast<WORD>(times.getLCID());

        const icu::Locale order = localeFor("LC_COLLATE", chosen);
        // Texts that differ at all stay apart, as keys of a map have to.
        withCase = collator(icu::Collator::IDENTICAL, order);
        withoutCase = collator(icu::Collator::SECONDARY, order);

        language = static_cast<WORD>(localeFor("LC_MESSAGES", chosen).getLCID());
    }

    WORD language = 0;
    WORD region = 0;
    std::u16string decimalSeparator;
    std::u16string thousandsSeparator;
    std::unique_ptr<const icu::DateFormat> date;
    std::unique_ptr<const icu::DateFormat> time;
    std::unique_ptr<const icu::Collator> withCase;
    std::unique_ptr<const icu::Collator> withoutCase;
    /// The settings before these. They are kept: another thread may be comparing by them.
    const UserLocale* replaced = nullptr;
};

std::atomic<const UserLocale*> current = nullptr;
/// 0 is the user's.
std::atomic<WORD> languageOfTexts = 0;

const UserLocale& userLocale() {
    if (const UserLocale* locale = current.load(std::memory_order_acquire)) return *locale;
    static const UserLocale* const first = new UserLocale({});
    return *first;
}

std::u16string write(const icu::DateFormat& format, const SYSTEMTIME& time) {
    const std::optional<FILETIME> steps = SystemTimeToFileTime(time);
    if (!steps) return {};
    icu::UnicodeString text;
    format.format(static_cast<double>(toUnixTime(*steps) * 1000 + time.milliseconds), text);
    return textOf(text);
}

/// A language without a country is its usual form.
WORD withCountry(WORD language) {
    return SUBLANGID(language) ? language : static_cast<WORD>(language | 1 << 10);
}

int compare(const icu::Collator& collator, std::u16string_view a, std::u16string_view b) {
    return collator.compare(a.data(), static_cast<std::int32_t>(a.size()), b.data(),
                            static_cast<std::int32_t>(b.size()));
}

}  // namespace

int lstrcmp(std::u16string_view a, std::u16string_view b) {
    return compare(*userLocale().withCase, a, b);
}

int lstrcmpi(std::u16string_view a, std::u16string_view b) {
    return compare(*userLocale().withoutCase, a, b);
}

std::string sortKey(std::u16string_view text) {
    const auto write = [&](std::string& key) {
        return static_cast<std::size_t>(userLocale().withoutCase->getSortKey(
            text.data(), static_cast<std::int32_t>(text.size()),
            reinterpret_cast<std::uint8_t*>(key.data()), static_cast<std::int32_t>(key.size())));
    };
    constexpr std::size_t kUsualExcess = 8;
    std::string key(text.size() + kUsualExcess, '\0');
    const std::size_t needed = write(key);
    const bool fitted = needed <= key.size();
    key.resize(needed);
    if (!fitted) write(key);
    return key;
}

void setUserLocale(std::string_view name) {
    auto* const locale = new UserLocale(name);
    locale->replaced = current.load();
    while (!current.compare_exchange_weak(locale->replaced, locale)) {
    }
}

WORD GetUserDefaultLangID() {
    return withCountry(userLocale().language);
}

WORD textLanguage() {
    const WORD chosen = languageOfTexts;
    return chosen ? chosen : GetUserDefaultLangID();
}

void setTextLanguage(WORD language) {
    languageOfTexts = language;
}

DWORD GetUserDefaultLCID() {
    return withCountry(userLocale().region);
}

std::u16string GetDateFormat(const SYSTEMTIME& date) {
    return write(*userLocale().date, date);
}

std::u16string GetTimeFormat(const SYSTEMTIME& time) {
    return write(*userLocale().time, time);
}

std::u16string decimalSeparator() {
    return userLocale().decimalSeparator;
}

std::u16string thousandsSeparator() {
    return userLocale().thousandsSeparator;
}

std::u16string GetNumberFormat(std::u16string_view number, std::size_t decimals) {
    const bool minus = number.starts_with(u'-');
    number.remove_prefix(minus);
    const std::size_t point = std::min(number.find(u'.'), number.size());
    const std::u16string_view whole = number.substr(0, point);
    std::u16string fraction(number.substr(std::min(point + 1, number.size())));
    if (whole.empty() || (std::u16string(whole) + fraction).find_first_not_of(u"0123456789") !=
                             std::u16string::npos) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return {};
    }
    const bool roundUp = fraction.size() > decimals && fraction[decimals] >= u'5';
    fraction.resize(decimals, u'0');
    std::u16string digits = u'0' + std::u16string(whole) + fraction;
    if (roundUp) {
        const std::size_t last = digits.find_last_not_of(u'9');
        ++digits[last];
        std::fill(digits.begin() + static_cast<std::ptrdiff_t>(last) + 1, digits.end(), u'0');
    }
    const bool zero = digits.find_first_not_of(u'0') == digits.npos;

    std::u16string result = digits.substr(0, digits.size() - decimals);
    result.erase(0, result.find_first_not_of(u'0'));
    for (std::size_t group = result.size(); group > 3;) {
        result.insert(group -= 3, thousandsSeparator());
    }
    if (decimals > 0) {
        result += decimalSeparator() + digits.substr(digits.size() - decimals);
    } else if (zero) {
        result = u"0";
    }
    return minus && !zero ? u'(' + result + u')' : result;
}

}  // namespace tovan
