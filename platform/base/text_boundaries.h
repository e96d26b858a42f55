#pragma once

#include <cstddef>
#include <string_view>

/// Steps through text as a person sees it. Accents, surrogate pairs, joined emoji and line ends are
/// one character each; a place is the number of 16-bit units before it.
namespace tovan {

std::size_t previousCharacter(std::u16string_view text, std::size_t at);
std::size_t nextCharacter(std::u16string_view text, std::size_t at);

/// As much of the beginning as that many 16-bit units hold. No character is parted.
std::u16string_view beginningOf(std::u16string_view text, std::size_t units);
/// The same for a field of bytes that holds UTF-8.
std::u16string_view beginningInUtf8(std::u16string_view text, std::size_t bytes);

/// The beginning of the word before the place, or around it.
std::size_t previousWord(std::u16string_view text, std::size_t at);
/// The beginning of the next word.
std::size_t nextWord(std::u16string_view text, std::size_t at);

struct TextRange {
    std::size_t begin = 0;
    std::size_t end = 0;

    std::size_t length() const { return end - begin; }
    bool empty() const { return begin == end; }
    friend bool operator==(const TextRange&, const TextRange&) = default;
};

/// The word at the place, or the white space or sign that stands there.
TextRange wordAt(std::u16string_view text, std::size_t at);

}  // namespace tovan
