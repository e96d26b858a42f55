#pragma once

#include "engine/interfaces/file_sources.h"
#include "platform/window/message_window.h"
#include "plugins/archive/data_disc/disc_name.h"
#include "plugins/archive/data_disc/image_destination.h"
#include "plugins/archive/data_disc/project_status.h"
#include "plugins/archive/data_disc/scan_panel.h"
#include "plugins/archive/data_disc/shown_disc.h"

namespace tovan::ferrow {

/// A data disc in the making. Its files lie in the engine and are shown by the launcher's file
/// view; this keeps both in step with the destination, a loaded session and a boot image.
class DataDiscProject {
  public:
    /// The controls of the skin must be there. Throws without the file view or the engine.
    DataDiscProject(const OlderHost& host, HWND window);
    ~DataDiscProject();

    /// Shows the empty project; from here on the view sends its notifications.
    void show();

    DataDiscRecorder& recorder() { return recorder_; }
    std::u16string shownFolder() const;

    // What the user asks for
    void AddData();
    void addFiles(const std::vector<std::u16string>& paths);
    HRESULT Scan(LONG timeLo, LONG timeHi);
    void MakeBootable();
    DiscAppender::Load LoadDisc(DiscAppender::Which which = DiscAppender::Which::ofProject);
    void AskAppend();
    /// In place of the project that there is, unless the file is of another kind.
    bool open(std::u16string_view path);
    bool save(std::u16string_view path);
    /// Goes through the launcher, which asks first and then has ResetProject() called.
    void NewProject();
    void ResetProject();
    void record();

    // What happens around it
    void updateStatus();
    /// Has the launcher know that there is something to save.
    void changed();
    void updateButtons() const { status_.updateButtons(state()); }
    void OnDestinationChange(std::u16string_view destination);
    bool OnEjectRequest(std::u16string_view drive, bool isInFront);
    /// When somebody comes to the task.
    void showDisc();
    /// Names what the last adding has left out.
    void tellNotAdded() const;
    bool offersAppending() const;

  private:
    DataDiscRecorder::Hooks hooks();
    ProjectState state() const;
    bool HasBootImage() const;
    /// False when nobody has waited for its disk.
    bool setBootImage(BootImageType type, std::u16string_view path);
    /// The engine makes a new one when it loads a disc and when it lets go of one.
    void showContainer();
    void noteProjectFile(IFileSourcesQv& files) const;

    /// All of the project but its destination.
    void discard();
    /// The project stays.
    void letGoOfDisc();

    ShownDisc shownDisc() const;
    /// False when it is not what its user has approved by "Record", who then hears what is
    /// different.
    bool isStillShown(const ShownDisc& approved) const;
    /// Waits for the disc that is being loaded; false when the program ends instead.
    bool awaitLoading() const;
    /// What its user has done to a disc, and what does not fit that any more.
    void tellOutdatedEdits() const;
    /// Has the list show what is on the disc now to which the project adds. Where that is not
    /// loaded, another one is begun only if its user says so. False when nothing is to be recorded.
    bool findContinuedDisc(const ShownDisc& approved);
    int askToContinue() const;
    /// What only the disc has to which the project adds, and a new one will lack; empty for
    /// nothing.
    std::u16string lackOfNewDisc(const plugin::PluginHost& words) const;
    bool mayWriteImage() const;
    /// What was removed from the project while its disc was away goes from that only if its user
    /// says so, who may have no other copy. False when they don't want to record after all.
    bool settleLeftOnDisc();
    /// What somebody has removed from the loaded disc comes back only if its user says so. False
    /// when they don't want to record after all.
    bool settleRemoved();
    /// What has changed replaces what was recorded of it only if its user says so. False when they
    /// don't want to record after all.
    bool settleDoubtful();
    HRESULT startDisc(const ComPtr<Quillet::IDriveQv>& drive, StartDiscTaskType what);
    /// List and bar go by what its originals are now. False when its user does not wait for them.
    bool lookAtOriginals();
    void showList();
    bool needsSeveralDiscs() const;
    /// Whether it has anything of its own, readable or not.
    bool hasContent() const;
    bool isEmpty() const;
    void OnScanEnd();
    void OnEnd();
    void OnProjectItemsRemoved();

    const OlderHost& host_;
    const HWND window_;
    const ComPtr<vn::IHubViewManager2> view_;
    const ScanPanel scanPanel_{host_};
    ImageDestination image_{host_};
    DataDiscRecorder recorder_;
    DiscAppender appender_{host_, recorder_};
    const DiscName name_{host_, view_, appender_};
    const ProjectStatus status_{host_, recorder_};
    ComPtr<DataDiscRecorder::Container> shown_;
    BootImageType bootType_ = BIT_None;
    /// When its state was last told.
    bool hadContent_ = false;
    std::optional<DiscAppender::Which> loading_;
    MessageWindow clock_;
};

}  // namespace tovan::ferrow
