#include <algorithm>

#include "platform/base/code_page.h"
#include "platform/base/text.h"
#include "platform/script/internal/built_ins.h"
#include "platform/script/internal/script_error.h"

namespace tovan::script {
namespace {

using Arguments = std::span<const Value>;
using String = std::u16string;

std::size_t countIn(const Value& value, LONG lowest = 0) {
    return static_cast<std::size_t>(within(value, lowest));
}

/// The argument that tells vbTextCompare, where there is one.
bool ignoresCase(Arguments given, std::size_t place) {
    return given.size() > place && within(given[place], 0, 1);
}
/// What is searched, so that the case of letters makes no difference if it must not.
String searchable(const Value& value, bool ignoringCase) {
    return ignoringCase ? toLower(textOf(value)) : textOf(value);
}

Value placeIn(const String& text, std::size_t at) {
    return static_cast<LONG>(at < text.size() ? at + 1 : 0);
}

Value right(Arguments given) {
    const String text = textOf(given[0]);
    return text.substr(text.size() - std::min(countIn(given[1]), text.size()));
}

Value mid(Arguments given) {
    const String text = textOf(given[0]);
    return text.substr(std::min(countIn(given[1], 1) - 1, text.size()),
                       given.size() > 2 ? countIn(given[2]) : text.npos);
}

/// InStr([start,] text, sought [, comparison])
Value inStr(Arguments given) {
    const bool hasStart = given.size() > 2;
    const bool anyCase = ignoresCase(given, 3);
    const String text = searchable(given[hasStart], anyCase);
    return placeIn(text, text.find(searchable(given[hasStart + 1], anyCase),
                                   hasStart ? countIn(given[0], 1) - 1 : 0));
}

/// InStrRev(text, sought [, start [, comparison]])
Value inStrRev(Arguments given) {
    const bool anyCase = ignoresCase(given, 3);
    const String text = searchable(given[0], anyCase), sought = searchable(given[1], anyCase);
    const LONG start = given.size() > 2 ? within(given[2], -1) : -1;
    const std::size_t end = start < 0 ? text.size() : static_cast<std::size_t>(start);
    return end > text.size() ? Value(0) : placeIn(text, text.substr(0, end).rfind(sought));
}

/// Replace(text, from, to [, start [, count [, comparison]]]); what stands before the start goes.
Value replace(Arguments given) {
    const bool anyCase = ignoresCase(given, 5);
    const String whole = textOf(given[0]), from = searchable(given[1], anyCase),
                 to = textOf(given[2]);
    const String text =
        whole.substr(std::min(given.size() > 3 ? countIn(given[3], 1) - 1 : 0, whole.size()));
    const String sought = searchable(text, anyCase);
    LONG left = given.size() > 4 ? within(given[4], -1) : -1;
    String result;
    std::size_t done = 0;
    for (std::size_t at; !from.empty() && left-- != 0 && result.size() <= kLongestText &&
                         (at = sought.find(from, done)) != text.npos;
         done = at + from.size()) {
        result.append(text, done, at - done).append(to);
    }
    return checkedText(result.append(text, done));
}

String withoutBlanks(const Value& value, bool atStart, bool atEnd) {
    String text = textOf(value);
    if (atEnd) text.erase(text.find_last_not_of(u' ') + 1);
    return atStart ? text.erase(0, text.find_first_not_of(u' ')) : text;
}

Value characterOfCode(Arguments given) {
    const auto code = static_cast<char>(within(given[0], 0, UINT8_MAX));
    return fromEncoding({&code, 1}, "windows-1252");
}

Value firstCode(Arguments given) {
    const String text = textOf(given[0]);
    if (text.empty()) fail(Fault::badArgument, u"Invalid argument");
    const std::string ansi = toEncoding(text.substr(0, 1), "windows-1252");
    return LONG{static_cast<BYTE>(ansi.front())};
}

Value firstUnit(Arguments given) {
    const String text = textOf(given[0]);
    if (text.empty()) fail(Fault::badArgument, u"Invalid argument");
    return LONG{text.front()};
}

String repeatedText(std::size_t count, char16_t letter) {
    if (count > kLongestText) fail(Fault::textTooLong, u"Out of string space");
    return String(count, letter);
}

/// String(count, text or code)
Value string(Arguments given) {
    const String text = given[1].get<String>()
                            ? textOf(given[1])
                            : String(1, static_cast<char16_t>(within(given[1], 0, UINT16_MAX)));
    if (text.empty()) fail(Fault::badArgument, u"Invalid argument");
    return repeatedText(countIn(given[0]), text.front());
}

Value reversed(Arguments given) {
    String text = textOf(given[0]);
    std::ranges::reverse(text);
    return text;
}

Value strComp(Arguments given) {
    const bool anyCase = ignoresCase(given, 2);
    const int order = searchable(given[0], anyCase).compare(searchable(given[1], anyCase));
    return (order > 0) - (order < 0);
}

/// Of all 32 bits.
template <int base>
Value digits(Arguments given) {
    auto number = static_cast<DWORD>(numberOf(given[0]));
    String text;
    do text.insert(text.begin(), u"0123456789ABCDEF"[number % base]);
    while (number /= base);
    return text;
}

// Rows of texts

/// Split(text [, separator [, count [, comparison]]])
Value split(Arguments given) {
    const bool anyCase = ignoresCase(given, 3);
    const String text = textOf(given[0]), sought = searchable(text, anyCase);
    const String separator = given.size() > 1 ? searchable(given[1], anyCase) : u" ";
    const LONG most = given.size() > 2 ? within(given[2], -1) : -1;
    std::vector<Value> pieces;
    if (text.empty() || most == 0) return rowOf(std::move(pieces));
    std::size_t done = 0;
    for (std::size_t at;
         !separator.empty() && std::ssize(pieces) + 1 != most && pieces.size() < kMostElements &&
         (at = sought.find(separator, done)) != text.npos;
         done = at + separator.size()) {
        pieces.push_back(text.substr(done, at - done));
    }
    pieces.push_back(text.substr(done));
    return rowOf(std::move(pieces));
}

const Array& rowIn(const Value& value) {
    const auto* const array = value.get<Array>();
    if (!array || array->lasts().size() != 1) fail(Fault::typeMismatch, u"Type mismatch");
    return *array;
}

Value join(Arguments given) {
    const String separator = given.size() > 1 ? textOf(given[1]) : u" ";
    String all;
    for (const Cell& element : rowIn(given[0]).elements()) {
        if (element != rowIn(given[0]).elements().front()) all += separator;
        all += textOf(*element);
        if (all.size() > kLongestText) break;
    }
    return checkedText(std::move(all));
}

/// Filter(texts, sought [, whether those with it stay [, comparison]])
Value filter(Arguments given) {
    const bool stays = given.size() < 3 || truthOf(given[2]);
    const bool anyCase = ignoresCase(given, 3);
    const String sought = searchable(given[1], anyCase);
    std::vector<Value> found;
    for (const Cell& element : rowIn(given[0]).elements()) {
        if ((searchable(*element, anyCase).find(sought) != sought.npos) == stays)
            found.push_back(*element);
    }
    return rowOf(std::move(found));
}

constexpr BuiltIn kTextFunctions[] = {
    {u"asc", 1, 1, firstCode},
    {u"ascw", 1, 1, firstUnit},
    {u"chr", 1, 1, characterOfCode},
    {u"chrw", 1, 1,
     [](Arguments given) {
         return Value(String(1, static_cast<char16_t>(within(given[0], 0, UINT16_MAX))));
     }},
    {u"cstr", 1, 1,
     [](Arguments given) {
         if (given[0].get<Null>()) fail(Fault::nullNotAllowed, u"Invalid use of Null");
         return Value(textOf(given[0]));
     }},
    {u"filter", 2, 4, filter},
    {u"hex", 1, 1, digits<16>},
    {u"instr", 2, 4, inStr},
    {u"instrrev", 2, 4, inStrRev},
    {u"join", 1, 2, join},
    {u"lcase", 1, 1, [](Arguments given) { return Value(toLower(textOf(given[0]))); }},
    {u"left", 2, 2,
     [](Arguments given) { return Value(textOf(given[0]).substr(0, countIn(given[1]))); }},
    {u"len", 1, 1,
     [](Arguments given) { return Value(static_cast<LONG>(textOf(given[0]).size())); }},
    {u"ltrim", 1, 1, [](Arguments given) { return Value(withoutBlanks(given[0], true, false)); }},
    {u"mid", 2, 3, mid},
    {u"oct", 1, 1, digits<8>},
    {u"replace", 3, 6, replace},
    {u"right", 2, 2, right},
    {u"rtrim", 1, 1, [](Arguments given) { return Value(withoutBlanks(given[0], false, true)); }},
    {u"space", 1, 1, [](Arguments given) { return Value(repeatedText(countIn(given[0]), u' ')); }},
    {u"split", 1, 4, split},
    {u"strcomp", 2, 3, strComp},
    {u"string", 2, 2, string},
    {u"strreverse", 1, 1, reversed},
    {u"trim", 1, 1, [](Arguments given) { return Value(withoutBlanks(given[0], true, true)); }},
    {u"ucase", 1, 1, [](Arguments given) { return Value(toUpper(textOf(given[0]))); }},
    {u"vbcr", 0, 0, [](Arguments) { return Value(u"\r"); }},
    {u"vbcrlf", 0, 0, [](Arguments) { return Value(u"\r\n"); }},
    {u"vblf", 0, 0, [](Arguments) { return Value(u"\n"); }},
    {u"vbnewline", 0, 0, [](Arguments) { return Value(u"\r\n"); }},
    {u"vbnullstring", 0, 0, [](Arguments) { return Value(u""); }},
    {u"vbtab", 0, 0, [](Arguments) { return Value(u"\t"); }},
};

}  // namespace

std::span<const BuiltIn> textFunctions() {
    return kTextFunctions;
}

}  // namespace tovan::script
