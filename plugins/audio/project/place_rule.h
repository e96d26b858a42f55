#pragma once

#include <span>
#include <string>
#include <vector>

/// Which file or folder of the computer a row is today. This alone decides it, whether a project is
/// opened, looked at again or recorded. It looks at no disk:
///
/// - A row is what lies at the place that its user has chosen, whatever that holds by now. That is
///   a name in a folder, wherever that goes: another stick may have another one at the same path.
/// - Only where nothing does, it is the very file or folder, wherever that was moved.
/// - A file that is known to be the song of one row is no candidate for another, whatever its name
///   is by now, unless its user has chosen it for both.
/// - Where it was last is known until it is seen elsewhere. A disk that is away or silent tells
///   nothing, so it changes nothing.
/// - A copy may be as old as any backup, so it never becomes the row by itself. One is offered.
/// - When its project, its music or its home has come to another folder, its place is there, but
///   only if that has the row's own song. Anything else of that name counts as a copy.
namespace tovan::brantor {

/// Where a row is by the folders to which its project has come. That is only worked out, so what
/// lies there may be any version of it.
struct FollowedPlace {
    std::u16string path{};
    /// It is the row's own song or folder, or its user has said so.
    bool isMeant = false;
};

/// What the disks have of one row.
struct RowFacts {
    enum Holds {
        nothing,
        /// Whatever its tags, its length and its content are by now.
        theSame,
        another,
        /// Its path leads into another folder, which has nothing of it.
        othersOnly,
    };
    /// Where its user has chosen it.
    std::u16string place{};
    /// By followProject().
    FollowedPlace followed{};
    Holds holds = nothing;
    /// Where that place is by now, whatever it holds: the folder around it has another path.
    std::u16string movedPlace{};
    /// Where it was last, if that is another place.
    std::u16string last{};
    /// Something is there, whatever that is by now.
    bool isAtLast = false;
    /// The very file or folder, elsewhere. Of songs that have changed places and were restored
    /// since, an exact copy.
    std::u16string itself{};
    /// By nearestCopy().
    std::u16string copy{};
    /// As the last look has told it; see RowToday.
    bool wasTaken = false;
};

struct RowToday {
    std::u16string path;
    /// What its user may mean instead. Nobody else takes it.
    std::u16string foundAt{};
    /// That is its place from now on, whatever comes to the old one.
    bool isSettled = false;
    /// What lies there is the song of another row, so this one has none.
    bool isTaken = false;

    friend bool operator==(const RowToday&, const RowToday&) = default;
};

inline RowToday rowToday(const RowFacts& row) {
    if (row.followed.isMeant) return {.path = row.followed.path, .isSettled = true};
    if (row.holds == RowFacts::theSame) return {row.place};
    // What comes to its place after it has left is another one. Where both are there, its user
    // chooses.
    if (row.holds == RowFacts::another && (row.last.empty() || !row.itself.empty()))
        return {row.place, row.itself};
    if (!row.movedPlace.empty()) return {.path = row.movedPlace, .isSettled = true};
    if (row.isAtLast) return {row.last, row.itself == row.last ? u"" : row.itself};
    if (!row.itself.empty())
        return {.path = row.itself, .isSettled = row.holds == RowFacts::othersOnly};
    return {row.last.empty() ? row.place : row.last,
            row.copy.empty() ? row.followed.path : row.copy};
}

/// The same for all songs of a list: only together they tell which file is whose. One that has come
/// to the place of another leaves no choice there. Where songs have merely changed places, their
/// user may have done that to have them in another order, so both are offered.
std::vector<RowToday> rowsToday(std::vector<RowFacts> songs);

/// The one to offer, of those folders that have all that is missing from one: with its name rather
/// than with another, and then the nearest. Empty where that leaves several, as it does among dated
/// backups: none is better than a guess.
std::u16string nearestCopy(const std::u16string& folder, std::span<const std::u16string> copies);

/// A row that is a folder.
struct PlacedFolder {
    std::u16string chosen;
    std::u16string path;
};

/// Whether what was chosen there has come into another row's folder, so that it is on the disc with
/// that. Where both were chosen so, nothing has changed.
bool hasJoined(const std::u16string& path, const std::u16string& chosen,
               std::span<const PlacedFolder> others);
/// Whether one of them is or holds the other.
bool overlap(const std::u16string& path, const std::u16string& other);

}  // namespace tovan::brantor
