/*
 * Cuts names to a length that fits and numbers those that were given before. take() and
 * takeAsItIs() share one map under nameKey(), so a name given by either is taken for both.
 */
#include "platform/system/free_names.h"

#include "platform/base/path_text.h"
#include "platform/base/text.h"
#include "platform/base/text_boundaries.h"
#include "platform/system/paths.h"

namespace tovan {

std::u16string fittingName(std::u16string_view name, std::u16string_view insertion,
                           std::size_t mostLetters) {
    // In bytes.
    constexpr std::size_t kLongestName = 255;
    // What is very long is no extension.
    constexpr std::size_t kLongestExtension = 16;
    std::size_t dot = name.size() - extension(name).size();
    if (name.size() - dot > kLongestExtension) dot = name.size();
    std::u16string stem(name.substr(0, dot));
    const std::u16string rest = std::u16string(insertion).append(name.substr(dot));
    const auto fits = [&](const std::u16string& whole) {
        return whole.size() <= mostLetters && toHostName(whole).size() <= kLongestName;
    };
    while (!fits(stem + rest)) {
        // Goes back by whole characters, so none is cut in two. The last one stays, even if the
        // name is still too long.
        const std::size_t shorter = previousCharacter(stem, stem.size());
        if (shorter == 0) break;
        stem.resize(shorter);
    }
    return stem + rest;
}

std::u16string FreeNames::take(std::u16string_view name) {
    const auto [given, isNew] = given_.try_emplace(nameKey(name), 1);
    if (isNew) return std::u16string(name);
    // Others may have been given this name with a number as their own.
    int& last = given->second;
    // The count starts at 1, so the first number is 2, and it goes on from there the next time.
    // The reference stays valid while takeAsItIs() adds names, since an unordered_map does not
    // move its elements.
    while (true) {
        const std::u16string number = u" (" + fromUtf8(std::to_string(++last)) + u")";
        std::u16string free = fittingName(name, number, mostLetters_);
        if (takeAsItIs(free)) return free;
    }
}

bool FreeNames::takeAsItIs(std::u16string_view name) {
    return given_.try_emplace(nameKey(name), 1).second;
}

}  // namespace tovan
