#include <algorithm>

#include "platform/base/code_page.h"
#include "platform/base/text.h"
#include "platform/script/internal/script_error.h"
#include "platform/script/internal/values.h"

namespace tovan::script {
namespace {

using Arguments = std::span<const VARIANT>;

std::size_t within(const VARIANT& value, LONG lowest, LONG highest = INT32_MAX) {
    const LONG number = numberOf(value);
    if (number < lowest || number > highest) fail(Fault::badArgument, u"Invalid argument");
    return static_cast<std::size_t>(number);
}

VARIANT right(Arguments given) {
    const std::u16string text = textOf(given[0]);
    return text.substr(text.size() - std::min(within(given[1], 0), text.size()));
}

VARIANT mid(Arguments given) {
    const std::u16string text = textOf(given[0]);
    return text.substr(std::min(within(given[1], 1) - 1, text.size()),
                       given.size() > 2 ? within(given[2], 0) : text.npos);
}

/// InStr([start,] text, sought [, 1 to ignore case])
VARIANT inStr(Arguments given) {
    const bool hasStart = given.size() > 2;
    const bool ignoresCase = given.size() > 3 && within(given[3], 0, 1);
    const std::size_t start = hasStart ? within(given[0], 1) - 1 : 0;
    const std::u16string text = textOf(given[hasStart]), sought = textOf(given[hasStart + 1]);
    const std::size_t at =
        ignoresCase ? toLower(text).find(toLower(sought), start) : text.find(sought, start);
    return static_cast<LONG>(at < text.size() ? at + 1 : 0);
}

VARIANT replace(Arguments given) {
    const std::u16string text = textOf(given[0]), from = textOf(given[1]), to = textOf(given[2]);
    std::u16string result;
    std::size_t done = 0;
    for (std::size_t at; !from.empty() && result.size() <= kLongestText &&
                         (at = text.find(from, done)) != text.npos;
         done = at + from.size()) {
        result.append(text, done, at - done).append(to);
    }
    return checkedText(result.append(text, done));
}

VARIANT trimBlanks(Arguments given) {
    std::u16string text = textOf(given[0]);
    text.erase(text.find_last_not_of(u' ') + 1);
    return text.erase(0, text.find_first_not_of(u' '));
}

VARIANT character(Arguments given) {
    const auto code = static_cast<char>(within(given[0], 0, UINT8_MAX));
    return fromEncoding({&code, 1}, "windows-1252");
}

constexpr BuiltIn kBuiltIns[] = {
    {u"len", 1, 1, [](Arguments given) { return checkedNumber(std::ssize(textOf(given[0]))); }},
    {u"left", 2, 2,
     [](Arguments given) { return VARIANT(textOf(given[0]).substr(0, within(given[1], 0))); }},
    {u"right", 2, 2, right},
    {u"mid", 2, 3, mid},
    {u"instr", 2, 4, inStr},
    {u"replace", 3, 3, replace},
    {u"trim", 1, 1, trimBlanks},
    {u"ucase", 1, 1, [](Arguments given) { return VARIANT(toUpper(textOf(given[0]))); }},
    {u"lcase", 1, 1, [](Arguments given) { return VARIANT(toLower(textOf(given[0]))); }},
    {u"chr", 1, 1, character},
    {u"cstr", 1, 1, [](Arguments given) { return VARIANT(textOf(given[0])); }},
    {u"clng", 1, 1, [](Arguments given) { return VARIANT(numberOf(given[0])); }},
    {u"isempty", 1, 1, [](Arguments given) { return VARIANT(given[0].empty()); }},
};

}  // namespace

const BuiltIn* findBuiltIn(std::u16string_view name) {
    const auto* const found = std::ranges::find(kBuiltIns, name, &BuiltIn::name);
    return found == std::end(kBuiltIns) ? nullptr : found;
}

}  // namespace tovan::script
