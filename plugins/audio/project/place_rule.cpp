#include "plugins/audio/project/place_rule.h"

#include <algorithm>
#include <map>
#include <set>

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

/// Where its song is beyond doubt, whatever else its user may mean. Empty when that is unknown.
const std::u16string& ownFileOf(const RowFacts& song) {
    return song.holds == RowFacts::theSame ? song.place : song.itself;
}

/// It was not chosen where it is.
bool hasCome(const RowFacts& song) {
    return !ownFileOf(song).empty() && ownFileOf(song) != song.place;
}

/// What lies at its places belongs to others.
RowToday withoutPlaces(RowFacts& song) {
    song.holds = RowFacts::othersOnly;
    song.isAtLast = false;
    return rowToday(song);
}

/// Follows the songs that have other files at their places as far as these are the songs of rows
/// that are elsewhere for certain.
void leaveToNewcomers(std::vector<RowFacts>& songs, std::vector<RowToday>& today) {
    std::multimap<std::u16string, std::size_t> undecided;
    std::vector<std::u16string> newcomers;
    for (std::size_t song = 0; song < songs.size(); ++song) {
        const std::u16string& itself = songs[song].itself;
        if (!itself.empty() && today[song].foundAt == itself) {
            undecided.emplace(today[song].path, song);
        } else if (hasCome(songs[song])) {
            newcomers.push_back(ownFileOf(songs[song]));
        }
    }
    while (!newcomers.empty()) {
        const auto [first, last] = undecided.equal_range(newcomers.back());
        newcomers.pop_back();
        for (auto each = first; each != last; ++each) {
            const std::size_t song = each->second;
            today[song] = withoutPlaces(songs[song]);
            newcomers.push_back(songs[song].itself);
        }
        undecided.erase(first, last);
    }
}

}  // namespace

std::vector<RowToday> rowsToday(std::vector<RowFacts> songs) {
    std::vector<RowToday> today;
    std::ranges::transform(songs, std::back_inserter(today), rowToday);
    leaveToNewcomers(songs, today);

    std::set<std::u16string> known;
    std::set<std::u16string> newcomers;
    for (const RowFacts& song : songs) {
        known.insert(ownFileOf(song));
        if (hasCome(song)) newcomers.insert(ownFileOf(song));
    }
    for (std::size_t each = 0; each < songs.size(); ++each) {
        RowFacts& song = songs[each];
        const std::u16string& path = today[each].path;
        // Else its user has chosen that file as well, and may mean it here, too.
        const bool isOthersOnly =
            song.holds == RowFacts::othersOnly || song.wasTaken || newcomers.contains(path);
        if (!ownFileOf(song).empty() || !known.contains(path) || !isOthersOnly) continue;
        today[each] = withoutPlaces(song);
        today[each].isTaken = true;
    }
    return today;
}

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
