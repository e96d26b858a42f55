/*
 * Reads a whole message file into UTF-16 once and then searches that text line by line for a code.
 * The helpers that take a line or a word cut it off the front of the view they are given, so their
 * order of calls is the parser: line, code, equals sign, text.
 */
#include "launcher/foundation/error_map_file.h"

#include <algorithm>
#include <charconv>
#include <span>

#include "platform/base/text.h"
#include "platform/system/files.h"

namespace tovan::launcher {
namespace {

/// Without a byte-order mark the text is big-endian.
std::u16string decode(std::span<const std::byte> bytes) {
    constexpr char16_t kMark = u'\uFEFF';
    const auto unit = [&](std::size_t at, bool lowFirst) {
        const auto first = std::to_integer<unsigned>(bytes[at]);
        const auto second = std::to_integer<unsigned>(bytes[at + 1]);
        return static_cast<char16_t>(lowFirst ? second << 8 | first : first << 8 | second);
    };
    const bool lowFirst = bytes.size() > 1 && unit(0, true) == kMark;
    std::u16string text;
    // Bytes are taken in pairs, so an odd one at the end is dropped.
    for (std::size_t at = 0; at + 1 < bytes.size(); at += 2) text += unit(at, lowFirst);
    // Either byte order leaves the mark as the first character, where it would spoil the first
    // line's code.
    if (text.starts_with(kMark)) text.erase(0, 1);
    return text;
}

std::u16string_view takeLine(std::u16string_view& text) {
    const std::u16string_view line = text.substr(0, text.find_first_of(u"\r\n\u2028\uFFFF"));
    // The last line may have no end mark, and removing more than is left would be undefined.
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return line;
}

void skipSpace(std::u16string_view& text) {
    while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
}

std::u16string_view takeWord(std::u16string_view& text) {
    skipSpace(text);
    const std::u16string_view word(text.begin(), std::ranges::find_if(text, isSpace));
    text.remove_prefix(word.size());
    return word;
}

int readCode(std::u16string_view word) {
    if (!word.starts_with(u'x') && !word.starts_with(u'X')) return wcstol(word);
    const std::string digits = toUtf8(word.substr(1));
    // Codes such as 80004005 don't fit a signed int. They are read wide and then wrap to the
    // negative number that an HRESULT has.
    std::uint64_t code = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), code, 16);
    return static_cast<int>(code);
}

}  // namespace

CErrorMapFile::CErrorMapFile(std::u16string_view path) {
    if (const auto bytes = readFile(path)) content_ = decode(*bytes);
}

std::u16string CErrorMapFile::FindMessage(int code) const {
    for (std::u16string_view rest = content_; !rest.empty();) {
        std::u16string_view line = takeLine(rest);
        if (readCode(takeWord(line)) != code) continue;
        // Drops the "=", which needs space on both sides: "12=glued" is a single word and leaves
        // no text.
        takeWord(line);
        skipSpace(line);
        return std::u16string(line);
    }
    return {};
}

}  // namespace tovan::launcher
