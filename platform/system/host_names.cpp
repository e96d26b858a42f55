#include <algorithm>
#include <ranges>

#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

/// What a path of the suite cannot hold is shown by a character that looks like it and that fonts
/// have. An invisible one behind it tells it from a true one.
struct Likeness {
    char character;
    char16_t shown;
    bool onlyAtTheEnd = false;
};
constexpr Likeness kLikenesses[] = {
    {'"', u'\u2033'},       {'*', u'\u2217'},       {':', u'\uA789'}, {'<', u'\u2039'},
    {'>', u'\u203A'},       {'?', u'\u0294'},       {'|', u'\u01C0'}, {'\\', u'\u2216'},
    {'.', u'\u2024', true}, {' ', u'\u00A0', true},
};
constexpr char16_t kLikenessMark = u'\u2060';
/// Bytes that are no text stand for themselves in a range that no text uses.
constexpr char16_t kFirstByte = u'\uF000';

constexpr bool isControl(char16_t c) {
    return c < 0x20 || c == 0x7F;
}

constexpr bool isByte(char16_t c) {
    const int byte = c - kFirstByte;
    return byte > 0 && byte <= 0xFF && (byte >= 0x80 || isControl(static_cast<char16_t>(byte)));
}

/// Whether the character can stand in a name of the suite for itself, wherever that is.
constexpr bool isPlain(char16_t c) {
    if (c == kLikenessMark || c == u'\uFFFD' || isControl(c) || isByte(c)) return false;
    return std::ranges::none_of(kLikenesses, [c](const Likeness& likeness) {
        return likeness.character == c && !likeness.onlyAtTheEnd;
    });
}

const Likeness* likenessOf(std::string_view character, bool atTheEnd) {
    const auto found = std::ranges::find_if(kLikenesses, [&](const Likeness& likeness) {
        return character.size() == 1 && likeness.character == character[0] &&
               (atTheEnd || !likeness.onlyAtTheEnd);
    });
    return found == std::end(kLikenesses) ? nullptr : found;
}

/// The first character of a name; empty when its bytes are no UTF-8.
std::string_view firstCharacter(std::string_view name) {
    const auto lead = static_cast<unsigned char>(name[0]);
    const std::size_t length = lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    const std::string_view character = name.substr(0, length);
    return isUtf8(character) ? character : std::string_view();
}

}  // namespace

std::u16string fromHostName(std::string_view name) {
    std::u16string text = fromUtf8(name);
    const bool isFolderItself = name == "." || name == "..";
    const bool endsPlain = !name.ends_with('.') && !name.ends_with(' ');
    if (isFolderItself || (endsPlain && std::ranges::all_of(text, isPlain))) return text;

    text.clear();
    while (!name.empty()) {
        const std::string_view character = firstCharacter(name);
        const std::string_view bytes = name.substr(0, std::max<std::size_t>(character.size(), 1));
        name.remove_prefix(bytes.size());
        const std::u16string plain = fromUtf8(character);
        if (const Likeness* likeness = likenessOf(character, name.empty())) {
            text += {likeness->shown, kLikenessMark};
        } else if (plain.empty() || isControl(plain[0]) || isByte(plain[0]) ||
                   plain[0] == kLikenessMark) {
            for (const char byte : bytes) text += kFirstByte + static_cast<unsigned char>(byte);
        } else {
            text += plain;
        }
    }
    return text;
}

std::string toHostName(std::u16string_view name) {
    std::string bytes;
    while (!name.empty()) {
        const auto special =
            std::ranges::find_if(name, [](char16_t c) { return c == kLikenessMark || isByte(c); });
        std::u16string_view plain(name.begin(), special);
        name.remove_prefix(plain.size());
        if (name.empty()) return bytes + toUtf8(plain);

        const Likeness* likeness = nullptr;
        if (name[0] == kLikenessMark && !plain.empty()) {
            const auto found = std::ranges::find(kLikenesses, plain.back(), &Likeness::shown);
            if (found != std::end(kLikenesses)) likeness = found;
        }
        if (likeness) plain.remove_suffix(1);
        bytes += toUtf8(plain);
        if (likeness)
            bytes += likeness->character;
        else if (isByte(name[0]))
            bytes += static_cast<char>(name[0] - kFirstByte);
        else
            bytes += toUtf8(name.substr(0, 1));
        name.remove_prefix(1);
    }
    return bytes;
}

}  // namespace tovan
