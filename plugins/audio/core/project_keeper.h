#pragma once

#include "plugins/audio/core/track_adding.h"
#include "plugins/audio/project/missing_entries.h"

namespace tovan::brantor {

/// The disc as a project: begins, saves and opens it. Nothing may be running when one is begun or
/// opened.
class ProjectKeeper {
  public:
    /// `changed` hears when the list has become another project's.
    ProjectKeeper(const plugin::TaskHost& host, Disc& disc, TrackList& list, TrackAdding& adding,
                  std::function<void()> changed);

    /// Even an empty list may then be a change.
    bool hasFile() const { return hasFile_; }
    /// Tells the user when it cannot be saved, which also holds for a playlist.
    bool canSave() const;
    /// The same for a project alone. Asks once what to do with songs that could not be opened.
    bool maySave();
    /// Those of them that are still neither in the list nor given up.
    std::vector<std::u16string> missingSongs() const;

    void NewProject();
    // False for a failure that has been told, or that the launcher tells.
    bool SaveProject(std::u16string_view path);
    bool LoadProject(std::u16string_view path);

  private:
    void SetDefaultTaskFile() const;
    void finishOpening(const AudioProjectFile& project, bool opened);
    std::optional<AudioProjectFile> read(std::u16string_view path) const;

    const plugin::TaskHost& host_;
    Disc& disc_;
    TrackList& list_;
    TrackAdding& adding_;
    const std::function<void()> changed_;
    bool hasFile_ = false;
    /// The list does not have all of the project yet.
    bool isOpening_ = false;
    MissingEntries missing_;
    /// The user has chosen to keep them.
    bool keepsMissing_ = false;
};

}  // namespace tovan::brantor
