#pragma once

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

/// Puts the rows of a project that is being opened in their places of today, by what those folders
/// were when it was saved:
///
/// - When the project has come to another folder together with its music, as on a stick, what was
///   in its folder is what lies there now, even if there is something at the old places.
/// - What is at its old place is there.
/// - All else is at the same place in today's disk, music folder or home, if the old one is gone
///   and that has its music.
///
/// It looks at the disks.
void followProject(std::vector<Track>& rows, const SongPlaces& then, const SongPlaces& today);

}  // namespace tovan::brantor
