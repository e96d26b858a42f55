#pragma once

#include <string>
#include <string_view>

#include "platform/base/time.h"
#include "platform/base/types.h"

/// How the user writes dates, times and numbers. lstrcmp() in text.h sorts by the same settings.
namespace tovan {

/// Replaces what the environment says (LC_ALL, LC_TIME and so on, LANG) for the whole process, by
/// a name such as "de_DE". An empty name reads the environment again.
void setUserLocale(std::string_view name);

/// The user's language in the low ten bits, the country's form of it above: 0x0409 is English as in
/// the United States.
WORD GetUserDefaultLangID();
/// The same numbers for how the user writes dates and numbers, which may be another country's way.
DWORD GetUserDefaultLCID();
/// The language of the program's texts, in which the platform speaks too. It is the user's until a
/// program sets its own, and again after 0.
WORD textLanguage();
void setTextLanguage(WORD language);
constexpr WORD PRIMARYLANGID(WORD language) {
    return language & 0x3FF;
}
constexpr WORD SUBLANGID(WORD language) {
    return language >> 10;
}

/// The short form, with all digits of the year; empty for a date that does not exist.
std::u16string GetDateFormat(const SYSTEMTIME& date);
/// Hours and minutes.
std::u16string GetTimeFormat(const SYSTEMTIME& time);

std::u16string decimalSeparator();
std::u16string thousandsSeparator();
/// "1234.5" as the user reads it: that many decimals, thousands in groups, no zero before the
/// decimal separator, negative numbers in parentheses. Empty for what is not a number.
std::u16string GetNumberFormat(std::u16string_view number, std::size_t decimals);

}  // namespace tovan
