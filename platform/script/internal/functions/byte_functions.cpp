/*
 * Implements the functions that see a text as bytes, such as LenB and MidB. Each takes the bytes
 * of its text, cuts or searches them, and makes a text of the result again. Scripts count places
 * from 1 and the code from 0, so the start is shifted on the way in and a place found on the way
 * out.
 */
#include "platform/script/internal/functions/built_ins.h"
#include "platform/script/internal/functions/search.h"
#include "platform/script/internal/script_error.h"

/// Texts as rows of bytes, two for each character.
namespace tovan::script {
namespace {

/// As many as there are from that place on.
Value bytesOf(const Text& text, std::size_t from, std::size_t count = Text().bytes().npos) {
    // substr() throws when it starts past the end, so the start is cut to the size and gives an
    // empty text; a count that is too large does no harm.
    const std::string_view bytes = text.bytes();
    return Text::ofBytes(bytes.substr(std::min(from, bytes.size()), count));
}

std::size_t byteCount(const Value& value) {
    return static_cast<std::size_t>(within(value, 0));
}

/// AscB(text): its first byte.
Value firstByte(Arguments given) {
    const Text text = textOf(given[0]);
    if (text.empty()) fail(Fault::badArgument);
    // Without the cast to BYTE, bytes from 128 on could come out negative where char is signed.
    return LONG{static_cast<BYTE>(text.bytes().front())};
}

/// ChrB(number): a text of one byte.
Value textOfByte(Arguments given) {
    const auto byte = static_cast<char>(within(given[0], 0, UINT8_MAX));
    return Text::ofBytes({&byte, 1});
}

/// InStrB([start,] text, sought)
Value placeOfBytes(Arguments given) {
    const bool hasStart = given.size() > 2;
    // The flag serves as an index: with two arguments the text is the first, with three or more it
    // is the second, after the start.
    const Text text = textOf(given[hasStart]), sought = textOf(given[hasStart + 1]);
    const LONG start = hasStart ? within(given[0], 1) : 1;
    const std::size_t found =
        findIn(text.bytes(), sought.bytes(), static_cast<std::size_t>(start - 1));
    // Finding nothing gives a place that is not below the size, and so 0. In "ab", "b" lies at
    // offset 2 and the answer is 3.
    return static_cast<LONG>(found < text.bytes().size() ? found + 1 : 0);
}

/// MidB(text, start [, count])
Value middleBytes(Arguments given) {
    const auto start = static_cast<std::size_t>(within(given[1], 1) - 1);
    return given.has(2) ? bytesOf(textOf(given[0]), start, byteCount(given[2]))
                        : bytesOf(textOf(given[0]), start);
}

Value lastBytes(Arguments given) {
    const Text text = textOf(given[0]);
    // The count is cut to the size first, as the unsigned subtraction would wrap round.
    // RightB("ab", 2) starts at 4 - 2 = 2.
    return bytesOf(text, text.bytes().size() - std::min(byteCount(given[1]), text.bytes().size()));
}

constexpr BuiltIn kByteFunctions[] = {
    {u"ascb", 1, 1, firstByte},
    {u"chrb", 1, 1, textOfByte},
    {u"instrb", 2, 4, placeOfBytes},
    {u"leftb", 2, 2,
     [](Arguments given) { return bytesOf(textOf(given[0]), 0, byteCount(given[1])); }},
    {u"lenb", 1, 1,
     [](Arguments given) { return Value(static_cast<LONG>(textOf(given[0]).bytes().size())); }},
    {u"midb", 2, 3, middleBytes},
    {u"rightb", 2, 2, lastBytes},
};

}  // namespace

std::span<const BuiltIn> byteFunctions() {
    return kByteFunctions;
}

}  // namespace tovan::script
