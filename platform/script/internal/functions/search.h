#pragma once

#include <string_view>

#include "platform/script/internal/session.h"

namespace tovan::script {

/// Like find() of the text, but an interrupt ends it: when a long text and what is sought are much
/// alike, that takes hours.
template <class Character>
std::size_t findIn(std::basic_string_view<Character> text, std::basic_string_view<Character> sought,
                   std::size_t from = 0) {
    constexpr std::size_t kComparisonsAtOnce = 1 << 28;
    const std::size_t step = kComparisonsAtOnce / (sought.size() + 1) + 1;
    for (; from <= text.size() && sought.size() <= text.size() - from; from += step) {
        noticeInterrupt();
        const std::size_t found = text.substr(from, step - 1 + sought.size()).find(sought);
        if (found != text.npos) return from + found;
    }
    return text.npos;
}

}  // namespace tovan::script
