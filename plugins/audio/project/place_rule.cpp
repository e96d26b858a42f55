#include "plugins/audio/project/place_rule.h"

#include <algorithm>

#include "platform/base/path_text.h"

namespace tovan::brantor {
namespace {

/// From one folder up to what both are in, and down to the other.
std::ptrdiff_t stepsBetween(std::u16string_view one, std::u16string_view other) {
    const auto [left, right] = std::ranges::mismatch(one, other);
    const bool isWhole =
        (left == one.end() || *left == u'\\') && (right == other.end() || *right == u'\\');
    const auto names = [&](auto from, auto end) {
        return std::count(from, end, u'\\') + (isWhole ? 0 : 1);
    };
    return names(left, one.end()) + names(right, other.end());
}

}  // namespace

std::u16string nearestCopy(const std::u16string& folder, std::span<const std::u16string> copies) {
    const auto distance = [&](const std::u16string& copy) {
        return std::pair(fileName(copy) != fileName(folder), stepsBetween(folder, copy));
    };
    const auto nearest = std::ranges::min_element(copies, {}, distance);
    const bool isOnly =
        nearest != copies.end() && std::ranges::count(copies, distance(*nearest), distance) == 1;
    return isOnly ? *nearest : u"";
}

bool hasJoined(const std::u16string& path, const std::u16string& chosen,
               std::span<const PlacedFolder> others) {
    return std::ranges::any_of(others, [&](const PlacedFolder& other) {
        const bool isInIt = joinPath(path, {}).starts_with(joinPath(other.path, {}));
        return isInIt && !overlap(chosen, other.chosen);
    });
}

bool overlap(const std::u16string& path, const std::u16string& other) {
    if (path.empty() || other.empty()) return false;
    const std::u16string inPath = joinPath(path, {});
    const std::u16string inOther = joinPath(other, {});
    return inPath.starts_with(inOther) || inOther.starts_with(inPath);
}

}  // namespace tovan::brantor
