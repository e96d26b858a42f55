#pragma once

#include "plugins/archive/data_disc/project_file.h"
#include "plugins/archive/host_api/older_host.h"
#include "plugins/archive/recorder/data_disc_recorder.h"
#include "plugins/framework/own_image.h"

namespace tovan::ferrow {

/// Multi-session discs: takes the last session into the project, so that the next is added to it.
/// The engine says until when the disc is loaded: it lets go of one that it has written to, and of
/// no other. Between loading and recording, others may use its drive, and write to that very disc:
/// so a project knows which disc it adds to, and what that holds is read whenever it matters.
class DiscAppender {
  public:
    /// `another`: nothing could be added any more to the loaded one, and its user has chosen this
    /// in its place.
    enum class Load { done, another, unchanged, failed };

    DiscAppender(const OlderHost& host, DataDiscRecorder& recorder)
        : host_(host), recorder_(recorder) {}

    bool isLoaded() const;
    /// Whether the loaded disc goes when this drive lets go of what is in there.
    bool isLoadedIn(std::u16string_view drive) const;
    const std::u16string& drivePath() const { return drivePath_; }

    /// The disc image that the project is on; empty for none.
    std::u16string imageOfProject() const { return own_.path(); }

    /// What the user calls the disc to which the project adds, loaded or not; empty for a new one.
    const std::u16string& continuedDisc() const { return continued_; }
    /// Whether such a disc is not loaded, so that only its user knows where the next files go.
    bool awaitsDisc() const { return !continued_.empty() && !isLoaded(); }

    /// The name that the disc has which was loaded or recorded last; empty once the next is a new
    /// one that has nothing to do with it.
    const std::u16string& volumeLabel() const { return volumeLabel_; }

    /// To be saved with the project.
    ProjectDisc discOfProject() const;
    /// Of a project that is opened, or begun anew. One that was saved with a loaded disc is yet to
    /// load it, and is saved as it was until then.
    void setDiscOfProject(const ProjectDisc& disc);
    const std::optional<ProjectDisc>& discToLoad() const { return toLoad_; }
    /// Whether that has worked or not.
    void endOpening() { toLoad_.reset(); }
    /// The next files have nothing to do with the disc to which the project has added.
    void beginNewDisc();

    /// Where discs are images, the drive has the one of whichever task was last.
    /// A saved project is opened with that to which it adds, and nobody has asked for another.
    /// `again` is the loaded one, to which somebody else may have written.
    enum class Which { ofProject, inDrive, saved, again };
    /// From the destination drive. What goes wrong has been told, and takes nothing from the
    /// project.
    Load LoadDisc(Which which);
    /// What was just recorded under that name can be continued. True when the project is on another
    /// image now.
    bool recorded(const std::u16string& label);
    /// Before a recording: waits for the task's turn at the drive, and puts the image of a loaded
    /// disc back in. False when there is nothing to record to, which has been told: a disc that is
    /// gone for good is loaded no more.
    bool bringDisc(const ComPtr<Quillet::IDriveQv>& drive);
    /// Has the bar name a loaded disc when somebody comes to the task. True when somebody has
    /// written to its image meanwhile.
    bool showDisc() const;
    /// Unlocks the tray, and leaves the engine with the project alone. Not during a run.
    void unload() const;
    /// The same, and the project adds to no disc any more.
    void letGo();
    void eject() const;

    /// Whether the user wants to add to the disc in the destination drive, if that can be done.
    bool AskAppend();
    /// Warns that a DVD which stays open is not read everywhere; false refuses the disc.
    bool CheckDvdAppend(const ComPtr<Quillet::IDriveQv>& drive) const;

  private:
    struct Reply {
        bool yes;
        bool dontAskAgain;
    };

    /// Takes the turn at the drive, and has the user choose an image for a project that is on none,
    /// or whose own is gone. False when there is no disc to load, which the user knows.
    bool findDiscOfProject(const ComPtr<Quillet::IDriveQv>& drive);
    bool findSavedDisc(const ComPtr<Quillet::IDriveQv>& drive);
    bool find(Which which, const ComPtr<Quillet::IDriveQv>& drive);
    HRESULT readSession(const ComPtr<Quillet::IDriveQv>& drive);
    void tellUnread(HRESULT why);
    Load loadAnother();
    bool HasVideoFolders() const;
    Reply ask(std::u16string_view question, const plugin::Verbs& verbs) const;

    const OlderHost& host_;
    DataDiscRecorder& recorder_;
    plugin::OwnImage own_{host_};
    /// In which a disc was loaded last.
    std::u16string drivePath_;
    std::u16string volumeLabel_;
    ComPtr<Quillet::IDiscQv> asLoaded_;
    std::u16string continued_;
    std::optional<ProjectDisc> toLoad_;
    bool asking_ = false;
};

}  // namespace tovan::ferrow
