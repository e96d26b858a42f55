#pragma once

#include <functional>
#include <span>
#include <stop_token>
#include <string>
#include <vector>

#include "plugins/audio/core/tracks/track.h"

namespace tovan::brantor {

/// Folders by which a project knows where its songs are.
struct SongPlaces {
    /// That of the project's own file. Empty for one that was never saved.
    std::u16string project{};
    std::u16string home{};
    std::u16string music{};

    friend bool operator==(const SongPlaces&, const SongPlaces&) = default;
};

/// Finds out where the rows of a project that is being opened are `followed`, by what those folders
/// were when it was saved. rowToday() decides by that.
///
/// - When the project has come to another folder, its music may be there, in its old folder, or in
///   both. Where both have it and it differs, only its user knows which is meant, and is asked
///   once: `isBesideMeant` is called where this is, and tells whether it is that beside the
///   project. Where it is all the same, that is it.
/// - What is at its old place is there.
/// - All else may be at the same place in today's disk, music folder or home, if the old one is
///   gone and that has some of its music.
///
/// It looks at the disks.
void followProject(std::span<Track> rows, const SongPlaces& then, const SongPlaces& today,
                   const std::function<bool()>& isBesideMeant, const std::stop_token& stop = {});

/// The same for a project that was open while its folder got another path, and is saved there: what
/// has come along is in its place, and nothing at the old one is meant any more.
void settleWithProject(std::span<Track> rows, const std::u16string& then,
                       const std::u16string& today);

/// Where that is once the project has come from one folder to another, if it has come along. It is
/// worked out each time that the project is opened, so its file need not name that place.
std::u16string placeWithProject(const std::u16string& path, const std::u16string& then,
                                const std::u16string& today);

}  // namespace tovan::brantor
