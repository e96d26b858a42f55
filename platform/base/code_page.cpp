/*
 * Converts between UTF-16 and narrow encodings with iconv, and finds out the encoding where nobody
 * names it. Converter stops at the first thing that does not fit: convertAll puts a substitute
 * there and goes on, while decodeText leaves the rest to its caller. fromAnsi tries byte order
 * marks, then UTF-8 for the whole text, and at last sorts the lines: those that are not UTF-8 go
 * through decodeOlder together and return to their places.
 */
#include "platform/base/code_page.h"

#include <iconv.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cerrno>

#include "platform/base/code_page_guess.h"
#include "platform/base/text.h"

namespace tovan {
namespace {

class Converter {
  public:
    Converter(const char* to, const char* from) : converter_(iconv_open(to, from)) {}
    ~Converter() {
        if (*this) iconv_close(converter_);
    }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;

    // iconv_open fails with -1, not with null. Then convert() reads nothing, and the destructor
    // has nothing to close.
    explicit operator bool() const { return converter_ != reinterpret_cast<iconv_t>(-1); }

    /// Converts until something does not fit, and takes what it has read off the front.
    template <class To, class From>
    std::basic_string<To> convert(std::basic_string_view<From>& from) {
        std::basic_string<To> result;
        char* in = reinterpret_cast<char*>(const_cast<From*>(from.data()));
        std::size_t left = from.size() * sizeof(From);
        bool full = static_cast<bool>(*this);
        while (full && left > 0) {
            std::array<To, 4096> buffer;
            char* out = reinterpret_cast<char*>(buffer.data());
            std::size_t room = sizeof(buffer);
            // Only a full buffer is a reason to go on. Success ends the loop, as does a character
            // that is wrong or cut off; `left` tells them apart.
            full = iconv(converter_, &in, &left, &out, &room) == std::size_t(-1) && errno == E2BIG;
            result.append(buffer.data(), buffer.size() - room / sizeof(To));
        }
        // iconv counts in bytes: of 10 UTF-16 units with 6 bytes left, 3 units stay and 7 go.
        from.remove_prefix(from.size() - left / sizeof(From));
        return result;
    }

  private:
    iconv_t converter_;
};

constexpr const char* kUtf16 = std::endian::native == std::endian::little ? "UTF-16LE" : "UTF-16BE";

std::size_t firstCharacter(std::u16string_view text) {
    // A surrogate pair is one character, and gets one substitute instead of two.
    return text.size() > 1 && U16_IS_LEAD(text[0]) && U16_IS_TRAIL(text[1]) ? 2 : 1;
}
std::size_t firstCharacter(std::string_view) {
    return 1;
}

/// Converts all of it; what does not fit becomes the substitute.
template <class To, class From>
std::basic_string<To> convertAll(Converter&& converter, std::basic_string_view<From> text,
                                 To substitute) {
    std::basic_string<To> result = converter.convert<To>(text);
    while (!text.empty()) {
        result += substitute;
        text.remove_prefix(firstCharacter(text));
        result += converter.convert<To>(text);
    }
    return result;
}

/// The last character may have been cut off, as in a field of fixed length, when an earlier one
/// shows the encoding: alone it would be a letter of Windows-1252.
bool readsAsUtf8(std::string_view text) {
    const auto length = static_cast<std::int32_t>(text.size());
    bool hasWholeCharacter = false;
    for (std::int32_t at = 0; at < length;) {
        const char first = text[static_cast<std::size_t>(at)];
        UChar32 character;
        U8_NEXT(text.data(), at, length, character);
        // U8_NEXT has moved past the bad bytes, so `at` is the end only if they were the last. "é"
        // in UTF-8 and then a lone C3 passes; "caf" and E9 does not, for want of a whole character
        // before.
        if (character < 0) return hasWholeCharacter && at == length && U8_IS_LEAD(first);
        hasWholeCharacter |= !U8_IS_SINGLE(first);
    }
    return true;
}

/// Takes a line with its end off the front.
template <class Char>
std::basic_string_view<Char> takeLine(std::basic_string_view<Char>& text) {
    static constexpr Char kEnds[] = {'\r', '\n'};
    // Without an end, npos gives way to the last index, and the line is all that is left. For an
    // empty text both are npos, and adding 1 makes the length 0. "\r\n" counts as two lines, which
    // does no harm once they are joined again.
    const std::size_t length = std::min(text.find_first_of(kEnds, 0, 2), text.size() - 1) + 1;
    const auto line = text.substr(0, length);
    text.remove_prefix(length);
    return line;
}

std::u16string decodeOlder(std::string_view text, const MissingNames& missingNames) {
    std::u16string best;
    std::size_t fewest = std::string::npos;
    for (const char* encoding : likelyEncodings(text)) {
        std::u16string decoded = fromEncoding(text, encoding, u'\uFFFD');
        const std::size_t missing = missingNames ? missingNames(decoded) : 0;
        // A tie keeps the earlier encoding, which is the likelier one: with 3, 1 and 1 names
        // missing, the second wins. Without missingNames the first is taken at once.
        if (missing < fewest) {
            best = std::move(decoded);
            fewest = missing;
        }
        if (missing == 0) break;
    }
    return best;
}

}  // namespace

std::string toAnsi(std::u16string_view text) {
    return toUtf8(text);
}

std::u16string fromAnsi(std::string_view text, const MissingNames& missingNames) {
    static constexpr std::pair<std::string_view, const char*> kMarks[] = {
        {"\xEF\xBB\xBF", "UTF-8"}, {"\xFF\xFE", "UTF-16LE"}, {"\xFE\xFF", "UTF-16BE"}};
    for (const auto& [mark, encoding] : kMarks)
        if (text.starts_with(mark)) return fromEncoding(text.substr(mark.size()), encoding);
    if (readsAsUtf8(text)) return fromUtf8(text);

    // Collected first, since a single line may be too short to show its encoding, and all must get
    // the same.
    std::string older;
    for (std::string_view rest = text; !rest.empty();)
        if (const std::string_view line = takeLine(rest); !readsAsUtf8(line)) older += line;
    const std::u16string decoded = decodeOlder(older, missingNames);
    std::u16string_view olderLines = decoded;
    std::u16string result;
    while (!text.empty()) {
        const std::string_view line = takeLine(text);
        // The same test in the same order as above, so the next decoded line is the one that
        // belongs here. This needs the line ends to survive decoding.
        result += readsAsUtf8(line) ? fromUtf8(line) : std::u16string(takeLine(olderLines));
    }
    return result;
}

std::u16string rereadLatin1(std::u16string_view text, std::u16string_view others) {
    constexpr const char* kLatin1 = "ISO-8859-1";
    const std::u16string all = std::u16string(others).append(u"\n").append(text);
    // Who wrote one of them in Unicode knows encodings.
    if (std::ranges::any_of(all, [](char16_t c) { return c > 0xFF; })) return std::u16string(text);
    // All characters are below 0x100 here, so Latin-1 gives back the very bytes of the file: "Ã©"
    // becomes C3 A9, which is "é" if all texts together are UTF-8.
    return fromEncoding(toEncoding(text, kLatin1), encodingOfLatin1(toEncoding(all, kLatin1)));
}

std::string toEncoding(std::u16string_view text, const char* encoding) {
    return convertAll(Converter(encoding, kUtf16), text, '?');
}

std::u16string fromEncoding(std::string_view text, const char* encoding, char16_t substitute) {
    return convertAll(Converter(kUtf16, encoding), text, substitute);
}

std::u16string decodeText(std::string_view& text, const char* encoding) {
    return Converter(kUtf16, encoding).convert<char16_t>(text);
}

}  // namespace tovan
