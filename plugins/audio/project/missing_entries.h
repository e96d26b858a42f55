#pragma once

#include <utility>

#include "plugins/audio/project/audio_project_file.h"

namespace tovan::brantor {

/// What a project holds and the list lacks, as songs on a drive that was not plugged in when it was
/// opened. It goes back into every file that is written of the project.
class MissingEntries {
  public:
    MissingEntries() = default;
    /// `opened`: what the list makes of the whole project, before it is changed.
    MissingEntries(const AudioProjectFile& whole, const AudioProjectFile& opened);

    /// Each behind what it has followed, as far as that is still there. A song that has been added
    /// again is not doubled, and one from a folder that has been removed stays away with it.
    /// Answers what has gone back.
    std::vector<AudioProjectFile::Entry> putBackInto(AudioProjectFile& project) const;

  private:
    /// Tells one of several equal songs by how many come before it.
    using Key = std::pair<std::u16string, int>;
    struct Known {
        AudioProjectFile::Entry entry;
        Key key;
        bool isMissing;
    };

    static std::vector<Key> keysOf(const AudioProjectFile& project);

    /// With what is in the list, which tells the places. Empty when nothing is missing.
    std::vector<Known> whole_;
};

}  // namespace tovan::brantor
