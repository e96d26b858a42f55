/*
 * Cuts, converts and builds texts for scripts: parts by place, characters from codes and back,
 * repeated and reversed texts, digits, and the escape forms. Functions that take a Text are
 * wrapped in form, which answers Null before they run, while the others read the arguments
 * themselves. Lengths and places count UTF-16 units, so a character outside the basic plane counts
 * as two. Parts are cut as views and copied into a Text at the end.
 */
#include <algorithm>

#include "platform/base/code_page.h"
#include "platform/base/text.h"
#include "platform/script/internal/functions/built_ins.h"
#include "platform/script/internal/script_error.h"

/// Characters, and parts and forms of texts.
namespace tovan::script {
namespace {

// The lower limit matters because a negative number would turn into a huge one in the cast.
std::size_t countIn(const Value& value, LONG lowest = 0) {
    return static_cast<std::size_t>(within(value, lowest));
}

/// What is done with Null gives Null.
template <Value (*function)(const Text&)>
Value form(Arguments given) {
    return given[0].get<Null>() ? Value(Null()) : function(textOf(given[0]));
}

// Parts

Value left(Arguments given) {
    // substr cuts the count to what is there, so Left("abc", 9) is "abc".
    return Text(textOf(given[0]).view().substr(0, countIn(given[1])));
}

Value right(Arguments given) {
    // Kept in a variable because the view below points into it and its size is needed twice.
    const Text text = textOf(given[0]);
    // Without the minimum, a count above the length would make the subtraction wrap round.
    // Right("abc", 5) starts at 0 and gives the whole text.
    return Text(text.view().substr(text.size() - std::min(countIn(given[1]), text.size())));
}

/// Mid(text, start [, count])
Value mid(Arguments given) {
    const Text text = textOf(given[0]);
    // Places count from 1: Mid("hello", 2, 3) takes three units from index 1, "ell". A start past
    // the end is cut to the length, since substr would throw there, and gives an empty text.
    return Text(text.view().substr(std::min(countIn(given[1], 1) - 1, text.size()),
                                   given.has(2) ? countIn(given[2]) : std::u16string_view::npos));
}

template <bool atStart, bool atEnd>
Value withoutBlanks(const Text& text) {
    // Just the space character is taken off; tabs and line breaks stay.
    std::u16string_view rest = text;
    while (atStart && rest.starts_with(u' ')) rest.remove_prefix(1);
    while (atEnd && rest.ends_with(u' ')) rest.remove_suffix(1);
    return Text(rest);
}

// Characters

Value characterOfCode(Arguments given) {
    // The code is a byte of windows-1252, not a Unicode number: 128 gives the euro sign.
    const auto code = static_cast<char>(within(given[0], 0, UINT8_MAX));
    return Text(fromEncoding({&code, 1}, "windows-1252"));
}

Value characterOfUnit(Arguments given) {
    // Codes from 32768 on may also be negative, as AscW gives them elsewhere.
    const auto unit = static_cast<char16_t>(within(given[0], INT16_MIN, UINT16_MAX));
    // The cast works modulo 65536, so -1 and 65535 give the same unit.
    return Text(std::u16string_view(&unit, 1));
}

char16_t firstUnit(const Value& value) {
    const Text text = textOf(value);
    // An empty text has no first unit to read.
    if (text.size() == 0) fail(Fault::badArgument);
    return text.view().front();
}

Value firstCode(Arguments given) {
    const char16_t first = firstUnit(given[0]);
    // The cast to BYTE keeps codes above 127 positive where char is signed: the euro sign gives
    // 128, not -128.
    return LONG{static_cast<BYTE>(toEncoding({&first, 1}, "windows-1252").front())};
}

// Forms

Value repeated(const Value& count, char16_t letter) {
    const std::size_t length = countIn(count);
    // Checked before the text is built, so that a huge count takes no memory.
    if (length > kLongestText) fail(Fault::textTooLong);
    return Text(std::u16string(length, letter));
}

/// String(count, text or code)
Value string(Arguments given) {
    // A text gives its first unit and anything else is taken as a code, so String(3, "ab") is
    // "aaa" and String(3, 65) is "AAA".
    const char16_t letter = given[1].get<Text>()
                                ? firstUnit(given[1])
                                : static_cast<char16_t>(within(given[1], 0, UINT16_MAX));
    return repeated(given[0], letter);
}

Value reversed(const Text& text) {
    return Text(std::u16string(text.view().rbegin(), text.view().rend()));
}

// Puts the digits in front one by one, from the lowest up: 26 in base 16 gives "A", then "1A". The
// test comes after the first digit so that 0 gives "0" and not an empty text. The base may be 16
// at most.
std::u16string digitsOf(DWORD number, DWORD base) {
    std::u16string text;
    do text.insert(text.begin(), u"0123456789ABCDEF"[number % base]);
    while (number /= base);
    return text;
}

/// Of all 32 bits.
template <DWORD base>
Value digits(Arguments given) {
    // The cast makes negative numbers their two's complement, so Hex(-1) is "FFFFFFFF".
    return Text(digitsOf(static_cast<DWORD>(numberOf(given[0])), base));
}

/// "%20" and "%u20AC" for all but the plainest characters.
Value escaped(const Text& text) {
    constexpr std::u16string_view kPlain = u"@*_+-./";
    std::u16string result;
    for (const char16_t unit : text.view()) {
        // The limit to ASCII has to come first: isalnum is not defined for values beyond a byte.
        const bool isPlain = unit < 0x80 && (isalnum(unit) || kPlain.find(unit) != kPlain.npos);
        if (isPlain) {
            result += unit;
            continue;
        }
        const std::u16string code = digitsOf(unit, 16);
        // A unit up to 255 has two digits at most and a larger one four at most, so the padding
        // below can't become negative. A line feed, 10, gives "%0A".
        const std::size_t width = unit > UINT8_MAX ? 4 : 2;
        result.append(width == 4 ? u"%u" : u"%").append(width - code.size(), u'0').append(code);
        if (result.size() > kLongestText) break;
    }
    return Text(result);
}

Value unescaped(const Text& text) {
    constexpr std::u16string_view kDigits = u"0123456789ABCDEFabcdef";
    std::u16string result;
    for (std::u16string_view rest = text; !rest.empty();) {
        const bool isWide = rest.starts_with(u"%u");
        const std::size_t begin = isWide ? 2 : 1, width = isWide ? 4 : 2;
        const std::u16string_view code = rest.substr(std::min(begin, rest.size()), width);
        // A code that is cut short or has other characters in it is no code: its "%" is kept and
        // reading goes on with the next unit, so "%4" stays as it is.
        const bool isCode = rest.front() == u'%' && code.size() == width &&
                            code.find_first_not_of(kDigits) == code.npos;
        result += isCode ? static_cast<char16_t>(wcstol(code, 16)) : rest.front();
        // Skips the whole code, so what came out of it is not read again: "%2541" gives "%41".
        rest.remove_prefix(isCode ? begin + width : 1);
    }
    return Text(result);
}

// Unlike the functions wrapped in form, this one refuses Null.
Value cStr(Arguments given) {
    if (given[0].get<Null>()) fail(Fault::nullNotAllowed);
    return textOf(given[0]);
}

constexpr BuiltIn kTextFunctions[] = {
    {u"asc", 1, 1, firstCode},
    {u"ascw", 1, 1, [](Arguments given) { return Value(LONG{firstUnit(given[0])}); }},
    {u"chr", 1, 1, characterOfCode},
    {u"chrw", 1, 1, characterOfUnit},
    {u"cstr", 1, 1, cStr},
    {u"escape", 1, 1, form<escaped>},
    {u"hex", 1, 1, digits<16>},
    {u"lcase", 1, 1, form<[](const Text& text) { return Value(Text(toLower(text))); }>},
    {u"left", 2, 2, left},
    {u"len", 1, 1, form<[](const Text& text) { return Value(static_cast<LONG>(text.size())); }>},
    {u"ltrim", 1, 1, form<withoutBlanks<true, false>>},
    {u"mid", 2, 3, mid},
    {u"oct", 1, 1, digits<8>},
    {u"right", 2, 2, right},
    {u"rtrim", 1, 1, form<withoutBlanks<false, true>>},
    {u"space", 1, 1, [](Arguments given) { return repeated(given[0], u' '); }},
    {u"string", 2, 2, string},
    {u"strreverse", 1, 1, form<reversed>},
    {u"trim", 1, 1, form<withoutBlanks<true, true>>},
    {u"ucase", 1, 1, form<[](const Text& text) { return Value(Text(toUpper(text))); }>},
    {u"unescape", 1, 1, form<unescaped>},
};

}  // namespace

std::span<const BuiltIn> textFunctions() {
    return kTextFunctions;
}

}  // namespace tovan::script
