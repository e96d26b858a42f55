/*
 * Decides from given facts which folder a row stands for; the first rule that fits wins. The very
 * folder and the copies are refused where hasJoined finds them in another row's way, but the
 * chosen one is not.
 */
#include "plugins/audio/project/folder_rule.h"

#include <algorithm>

#include "platform/base/path_text.h"

namespace tovan::brantor {

FolderToday folderToday(const FolderFacts& row, std::span<const PlacedFolder> others) {
    if (row.isThere) return {FolderToday::folder, row.chosen};
    if (!row.itself.empty() && !hasJoined(row.itself, row.chosen, others))
        return {FolderToday::folder, row.itself};
    if (row.isAway) return {FolderToday::awaited};
    // The order of the copies counts: the first that is free is taken.
    const auto copy = std::ranges::find_if(row.copies, [&](const std::u16string& path) {
        return !hasJoined(path, row.chosen, others);
    });
    if (copy == row.copies.end()) return {FolderToday::apart};
    return {FolderToday::folder, *copy};
}

bool hasJoined(const std::u16string& path, const std::u16string& chosen,
               std::span<const PlacedFolder> others) {
    return std::ranges::any_of(others, [&](const PlacedFolder& other) {
        return overlap(path, other.path) && !overlap(chosen, other.chosen);
    });
}

bool overlap(const std::u16string& path, const std::u16string& other) {
    if (path.empty() || other.empty()) return false;
    // The separator at the end keeps "M\B" from counting as the start of "M\B 2", yet lets it hold
    // "M\B\A".
    const std::u16string inPath = joinPath(path, {});
    const std::u16string inOther = joinPath(other, {});
    return inPath.starts_with(inOther) || inOther.starts_with(inPath);
}

}  // namespace tovan::brantor
