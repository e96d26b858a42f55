/*
 * Converts, compares, splits and reads UTF-16 text, with ICU for encodings and letters. Case is
 * handled one character at a time through folded(), which comparison and toLower() share so that
 * they agree. Both number functions rest on readNumber(), which reports the value and where its
 * digits ended; one then clamps, the other refuses. Nothing here depends on the user's locale.
 */
#include "platform/base/text.h"

#include <unicode/uchar.h>
#include <unicode/ustring.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <limits>

namespace tovan {
namespace {

constexpr UChar32 kReplacement = 0xFFFD;

// Goes by whole characters, so that a surrogate pair reaches `map` as one. A half without its
// partner passes as a character of its own. `map` gives one character for one, which is why "ß"
// stays a single letter in upper case.
template <class Map>
std::u16string mapped(std::u16string_view text, Map map) {
    std::u16string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size();) {
        UChar32 c;
        U16_NEXT(text.data(), i, text.size(), c);
        c = map(c);
        if (!U_IS_BMP(c)) result += U16_LEAD(c);
        result += static_cast<char16_t>(U_IS_BMP(c) ? c : U16_TRAIL(c));
    }
    return result;
}

// The first line spares plain ASCII the call to ICU. Folding is more than lower case: the final
// "ς" becomes "σ", so both forms of sigma match.
UChar32 folded(UChar32 c) {
    if (c < 0x80) return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c;
    return u_foldCase(c, U_FOLD_CASE_DEFAULT);
}

// Tells a text without a number from one that says 0, as both have the value 0.
struct Number {
    std::int64_t value = 0;
    /// Behind the last digit; 0 when there is none.
    std::size_t end = 0;
};

/// What no base counts as a digit.
constexpr int kNoDigit = 36;

// A place beyond the end gives kNoDigit, so callers may look ahead without checking the length.
// The letter z is 35, the highest digit of base 36.
int digitAt(std::u16string_view text, std::size_t place) {
    const char16_t c = place < text.size() ? text[place] : u'\0';
    if (c >= u'0' && c <= u'9') return c - u'0';
    if (c >= u'a' && c <= u'z') return c - u'a' + 10;
    if (c >= u'A' && c <= u'Z') return c - u'A' + 10;
    return kNoDigit;
}

/// The value stops growing once it is beyond 32 bits.
Number readNumber(std::u16string_view text, int base) {
    std::size_t at = 0;
    while (at < text.size() && isSpace(text[at])) ++at;
    const bool negative = text.substr(at).starts_with(u'-');
    if (negative || text.substr(at).starts_with(u'+')) ++at;

    // The prefix counts only with a hexadecimal digit behind it. "0xg" is the number 0, followed
    // by "xg".
    const bool marked =
        (text.substr(at).starts_with(u"0x") || text.substr(at).starts_with(u"0X")) &&
        digitAt(text, at + 2) < 16;
    if (marked && (base == 0 || base == 16)) {
        base = 16;
        at += 2;
    } else if (base == 0) {
        // The 0 is not skipped, so that "0" alone still has a digit. "010" gives 8, while "09"
        // stops behind its 0.
        base = digitAt(text, at) == 0 ? 8 : 10;
    }

    Number number;
    // Digits are passed over even when the value no longer grows, so that `end` still tells
    // whether the whole text is a number.
    for (int digit; (digit = digitAt(text, at)) < base; number.end = ++at) {
        // A value that passes this check is below 2^32, and one more digit in base 36 keeps it far
        // within 64 bits.
        if (number.value <= std::numeric_limits<DWORD>::max()) {
            number.value = number.value * base + digit;
        }
    }
    // Comes after the loop, whose limit is checked on the value without its sign.
    if (negative) number.value = -number.value;
    return number;
}

// Kept in 64 bits, so that values outside the range of LONG can be compared before they are
// narrowed.
constexpr std::int64_t kLowest = std::numeric_limits<LONG>::min();
constexpr std::int64_t kHighest = std::numeric_limits<LONG>::max();

}  // namespace

std::u16string fromUtf8(std::string_view text) {
    // No character takes more units than it took bytes.
    std::u16string result(text.size(), u'\0');
    std::int32_t length = 0;
    UErrorCode error = U_ZERO_ERROR;
    u_strFromUTF8WithSub(result.data(), static_cast<std::int32_t>(result.size()), &length,
                         text.data(), static_cast<std::int32_t>(text.size()), kReplacement, nullptr,
                         &error);
    result.resize(static_cast<std::size_t>(length));
    return result;
}

std::string toUtf8(std::u16string_view text) {
    // A unit takes up to three bytes, and so does the replacement for a lone half; a pair needs
    // four for its two units.
    std::string result(3 * text.size(), '\0');
    std::int32_t length = 0;
    UErrorCode error = U_ZERO_ERROR;
    u_strToUTF8WithSub(result.data(), static_cast<std::int32_t>(result.size()), &length,
                       text.data(), static_cast<std::int32_t>(text.size()), kReplacement, nullptr,
                       &error);
    result.resize(static_cast<std::size_t>(length));
    return result;
}

bool isUtf8(std::string_view text) {
    // Broken bytes come back as those of U+FFFD and differ from the input. A U+FFFD that was
    // properly written comes back unchanged.
    return toUtf8(fromUtf8(text)) == text;
}

bool equalIgnoringCase(std::u16string_view a, std::u16string_view b) {
    // No letter's two cases differ in length.
    if (a.size() != b.size()) return false;
    for (std::size_t i = 0; i < a.size();) {
        // One place serves both texts: characters that match have the same length, so the next
        // ones begin together again.
        std::size_t j = i;
        UChar32 left, right;
        U16_NEXT(a.data(), i, a.size(), left);
        U16_NEXT(b.data(), j, b.size(), right);
        if (left != right && folded(left) != folded(right)) return false;
    }
    return true;
}

std::u16string toLower(std::u16string_view text) {
    return mapped(text, folded);
}

std::u16string toUpper(std::u16string_view text) {
    return mapped(text, u_toupper);
}

bool isSpace(char16_t c) {
    return u_isUWhiteSpace(c);
}

std::u16string_view trim(std::u16string_view text) {
    while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
    while (!text.empty() && isSpace(text.back())) text.remove_suffix(1);
    return text;
}

bool startsWithIgnoringCase(std::u16string_view text, std::u16string_view prefix) {
    // substr() stops at the end of a shorter text, which then fails by its length.
    return equalIgnoringCase(text.substr(0, prefix.size()), prefix);
}

// The pieces are views into `text` and last no longer than its characters. Leading, doubled and
// final separators leave nothing: "\\nas\a" gives "nas" and "a".
std::vector<std::u16string_view> split(std::u16string_view text, std::u16string_view separators) {
    std::vector<std::u16string_view> pieces;
    while (true) {
        const std::size_t start = text.find_first_not_of(separators);
        if (start == text.npos) return pieces;
        text.remove_prefix(start);
        const std::size_t length = std::min(text.find_first_of(separators), text.size());
        pieces.push_back(text.substr(0, length));
        text.remove_prefix(length);
    }
}

std::u16string joined(const std::vector<std::u16string>& texts, std::u16string_view separator) {
    std::u16string all;
    for (const std::u16string& text : texts) {
        if (text.empty()) continue;
        // Asks what has been written, not the position, so that empty texts at the front leave no
        // separator.
        if (!all.empty()) all += separator;
        all += text;
    }
    return all;
}

// Ignores what follows the digits: "12abc" is 12, and "99999999999" becomes 2147483647.
LONG wcstol(std::u16string_view text, int base) {
    return static_cast<LONG>(std::clamp(readNumber(text, base).value, kLowest, kHighest));
}

std::optional<LONG> parseNumber(std::u16string_view text, int base) {
    const Number number = readNumber(text, base);
    // White space may come before the number but not after it: " 12" is 12, "12 " is nothing.
    if (number.end == 0 || number.end != text.size()) return std::nullopt;
    if (number.value < kLowest || number.value > kHighest) return std::nullopt;
    return static_cast<LONG>(number.value);
}

}  // namespace tovan
