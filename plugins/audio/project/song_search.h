#pragma once

#include "plugins/audio/project/audio_project_file.h"

namespace tovan::brantor {

/// Where a project's songs may be today.
struct SongPlaces {
    /// That of the project's own file. Empty for one that was never saved.
    std::u16string project;
    std::u16string home;
    std::u16string music;
};

/// A project names its songs by complete paths, and outlives the names of folders: with them, this
/// is the project with the paths that lead to its songs today. A song that is no longer at its
/// path is looked for below the folders that the project lies in, then at the same place in
/// today's home, then in today's music folder, then beside its album and its artist. Only the very
/// file counts, by its mark or else its tags; any other song of that name leaves the path as it
/// was. It looks at the disk.
AudioProjectFile withPresentPaths(AudioProjectFile project, const SongPlaces& today);

}  // namespace tovan::brantor
