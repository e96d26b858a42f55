#pragma once

#include <algorithm>
#include <string_view>

#include "platform/base/text.h"

/// The words of a cue sheet's line.
namespace tovan::recorder {

inline constexpr std::u16string_view kBlanks = u" \t";

/// Takes a word, with quotes around it or without, off the front.
inline std::u16string_view nextWord(std::u16string_view& line) {
    line.remove_prefix(std::min(line.find_first_not_of(kBlanks), line.size()));
    const bool quotes = line.starts_with(u'"');
    if (quotes) line.remove_prefix(1);
    const auto word = line.substr(0, line.find_first_of(quotes ? u"\"" : kBlanks));
    line.remove_prefix(std::min(word.size() + quotes, line.size()));
    return word;
}

/// All that is left, with quotes around it or without.
inline std::u16string_view rest(std::u16string_view line) {
    line = trim(line);
    if (!line.starts_with(u'"')) return line;
    line.remove_prefix(1);
    return line.substr(0, line.rfind(u'"'));
}

}  // namespace tovan::recorder
