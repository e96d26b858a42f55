#pragma once

#include <span>
#include <stop_token>

#include "plugins/audio/core/tracks/track.h"

namespace tovan::brantor {

/// Where a project's songs may be today, beside the folders that they were in.
struct SongPlaces {
    /// That of the project's own file. Empty for one that was never saved.
    std::u16string project;
    std::u16string home;
    std::u16string music;
};

/// Rows name their files by complete paths, and outlive these: a file that is no longer at its path
/// is looked for by what it is, whatever its name and its folder are by now. Only the very file
/// counts, by its mark, or by its tags where an older project has none.
///
/// A folder that holds music has what its user has put in, so its songs are looked for nowhere
/// else. While it is empty or gone, they come from where they are by now; but if it has gone there
/// as a whole, the row goes along. One whose disk is away waits for that.
///
/// The rows, whose folders have all they hold as their `contents`, know the state of each file
/// then. Tells which of them have another path. It looks at the disks.
std::vector<std::size_t> findMovedFiles(std::span<Track> rows, const SongPlaces& today,
                                        const std::stop_token& stop = {});

/// Whether a folder whose songs have come from elsewhere holds music again. It looks at the disk.
bool isInUseAgain(const Track& folder);

/// Whether a project has to be saved for that. What has another name in its folder, that leads to.
bool isElsewhere(const Track& before, const Track& now);

}  // namespace tovan::brantor
