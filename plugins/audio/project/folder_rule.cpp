#include "plugins/audio/project/folder_rule.h"

#include <algorithm>

#include "platform/base/path_text.h"

namespace tovan::brantor {

namespace {

/// What speaks for it: its name, that it lacks nothing, and that it holds nothing else. By two of
/// these it is the folder; by one, it may as well be the album that a song was from.
int likeness(const FolderCopy& copy, const std::u16string& folder) {
    return (fileName(copy.path) == fileName(folder)) + copy.isWhole + !copy.hasMore;
}
constexpr int kAlike = 2;

const FolderCopy* movedCopy(const FolderFacts& row, std::span<const PlacedFolder> others) {
    const FolderCopy* best = nullptr;
    for (const FolderCopy& copy : row.copies) {
        const int least = best ? likeness(*best, row.chosen) + 1 : kAlike;
        if (likeness(copy, row.chosen) >= least && !hasJoined(copy.path, row.chosen, others))
            best = &copy;
    }
    return best;
}

}  // namespace

FolderToday folderToday(const FolderFacts& row, std::span<const PlacedFolder> others) {
    if (row.isThere) return {FolderToday::folder, row.chosen};
    if (!row.itself.empty() && !hasJoined(row.itself, row.chosen, others))
        return {FolderToday::folder, row.itself};
    if (row.isAway) return {FolderToday::awaited};
    const FolderCopy* const copy = movedCopy(row, others);
    return copy ? FolderToday{FolderToday::folder, copy->path} : FolderToday{FolderToday::apart};
}

bool hasJoined(const std::u16string& path, const std::u16string& chosen,
               std::span<const PlacedFolder> others) {
    return std::ranges::any_of(others, [&](const PlacedFolder& other) {
        return overlap(path, other.path) && !overlap(chosen, other.chosen);
    });
}

bool overlap(const std::u16string& path, const std::u16string& other) {
    if (path.empty() || other.empty()) return false;
    const std::u16string inPath = joinPath(path, {});
    const std::u16string inOther = joinPath(other, {});
    return inPath.starts_with(inOther) || inOther.starts_with(inPath);
}

}  // namespace tovan::brantor
