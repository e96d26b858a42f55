#pragma once

#include "plugins/audio/project/audio_project_file.h"

namespace tovan::brantor {

/// Where the user's files are today.
struct UserFolders {
    std::u16string home;
    std::u16string music;
};

/// A project names its songs by complete paths, and outlives the names of folders. The path itself
/// unless nothing is there any more, but something is at the same place in today's home, or in
/// today's music folder if the one that it names has gone. It looks at the disk.
std::u16string presentPathOf(const std::u16string& path, const UserFolders& today);

/// The project with the paths that lead to its songs today.
AudioProjectFile withPresentPaths(AudioProjectFile project, const UserFolders& today);

}  // namespace tovan::brantor
