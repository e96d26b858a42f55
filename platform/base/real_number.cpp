/*
 * Reads a whole text as a finite double, with a point for decimals whatever the user's locale.
 */
#include "platform/base/real_number.h"

#include <charconv>
#include <cmath>

#include "platform/base/text.h"

namespace tovan {

std::optional<double> parseReal(std::u16string_view text) {
    const std::string digits = toUtf8(trim(text));
    const char* begin = digits.data();
    const char* const end = begin + digits.size();
    // from_chars() takes no plus sign. "+-5" keeps its plus and so fails.
    if (end - begin > 1 && *begin == '+' && begin[1] != '-') ++begin;
    double number = 0;
    const auto [rest, error] = std::from_chars(begin, end, number);
    // "inf" and "nan" parse without error, hence isfinite().
    if (error != std::errc() || rest != end || !std::isfinite(number)) return std::nullopt;
    return number;
}

}  // namespace tovan
