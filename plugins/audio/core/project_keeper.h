#pragma once

#include "launcher/hubapi/interfaces/added_properties.h"
#include "plugins/audio/core/adding/track_adding.h"

namespace tovan::brantor {

/// The disc as a project: begins, saves and opens it. Nothing may be running when one is begun or
/// opened.
class ProjectKeeper {
  public:
    struct Owner {
        /// The list has become another project's.
        std::function<void()> changed;
        /// And has all of a saved one.
        std::function<void()> opened;
    };

    ProjectKeeper(const plugin::TaskHost& host, Compilation& disc, TrackList& list,
                  TrackAdding& adding, Owner owner);

    /// Tells the user when some tracks are from a CD, and so have no files that last.
    bool canSaveAll() const;
    /// Whether to save the project without them.
    bool maySave() const;

    void NewProject();
    /// The user has removed all of it. What its file holds stays there.
    void beginAfterEmptied();
    // False for a failure that has been told, or that the launcher tells.
    bool SaveProject(std::u16string_view path, const Compilation::Rows& typed);
    bool LoadProject(std::u16string_view path);

  private:
    void SetDefaultTaskFile() const;
    bool isOpening() const { return host_.get(kIsOpeningProject); }
    /// Whether to use the music beside the project that is being opened, or that in its old folder.
    bool isMusicBesideMeant(const SongPlaces& then, const SongPlaces& today) const;
    /// Of the project that is being opened. One without a file is called after its task.
    std::u16string nameToOpen() const;
    /// `hasMoved`: some songs are at other places than the file says.
    void finishOpening(bool opened, bool hasMoved);
    std::optional<AudioProjectFile> read(std::u16string_view path) const;

    const plugin::TaskHost& host_;
    Compilation& disc_;
    TrackList& list_;
    TrackAdding& adding_;
    const Owner owner_;
    /// Where the project was when it was opened or saved. Empty for a new one.
    std::u16string folder_;
};

}  // namespace tovan::brantor
