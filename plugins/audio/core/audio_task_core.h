#pragma once

#include <deque>

#include "plugins/audio/core/burn_flow.h"
#include "plugins/audio/core/preview.h"
#include "plugins/audio/core/quick_find.h"
#include "plugins/audio/core/staged_tracks.h"
#include "plugins/audio/core/task_controls.h"
#include "plugins/audio/core/track_adder.h"
#include "plugins/framework/file_drop_target.h"

namespace tovan::brantor {

/// All that the audio CD and the jukebox task do alike. It lives while the task's controls are
/// there, and takes what is under way along.
class AudioTaskCore {
  public:
    static constexpr int kAtEnd = -1;

    AudioTaskCore(const plugin::TaskHost& host, std::unique_ptr<Disc> disc);
    /// Before its end.
    void Unload();

    const DiscKind& kind() const { return disc_->kind(); }
    TrackList& list() { return list_; }
    const QuickFind& quickFind() const { return quickFind_; }
    bool isRunning() const { return adder_ || staged_.isRunning() || burn_.isRunning(); }
    bool hasStagedTracks() const;
    bool canPreview() const { return preview_.isAvailable(); }

    /// The result for the launcher.
    LONG ExecCmd(CmdType command, const VARIANT& data);
    void SetBusy(bool enter) { burn_.SetBusy(enter); }
    /// Brings all that is shown up to date.
    void UpdateControls();
    void OnSelectionChanged();

    // Rows. Adding returns at once.
    void AddFiles(std::u16string_view addList, int position = kAtEnd);
    void BrowseAndAddFiles();
    void browseAndAddFolder();
    void PasteFiles(int position = kAtEnd);
    void DeleteSelectedRows();
    void MoveSelectedUp() { moveSelected(-1); }
    void MoveSelectedDown() { moveSelected(+1); }
    void EditTrackProperties();
    void rename(int row, const std::u16string& title);

    /// Tells the user when it cannot.
    bool canSave() const;
    void SaveAsPlaylist();

  private:
    struct Addition {
        TrackAdder::Source source;
        int position = kAtEnd;
        bool isProject = false;
    };

    TypeMask accepted() const { return disc_->rules(0).accepted; }
    void OnDrop(IDataObject& data, POINT at);
    void add(Addition addition);
    void addNext();
    void finishAdding(TrackAdder::Result result, bool wasProject);
    void stage(std::vector<std::u16string> cdTracks);
    void addStaged(std::vector<Track> tracks);
    void lock(bool locked);

    void moveSelected(int step);
    void applyEdits(const std::map<int, Track>& rows);
    void changed(bool modified = true);

    void NewProject();
    void SetDefaultTaskFile() const;
    bool SaveProject(std::u16string_view path);
    bool LoadProject(std::u16string_view path);
    void LaunchDiscLabel() const;

    const plugin::TaskHost& host_;
    const std::unique_ptr<Disc> disc_;
    TrackList list_;
    TaskControls controls_;
    QuickFind quickFind_;
    Preview preview_;
    BurnFlow burn_;
    StagedTracks staged_;
    const ComPtr<plugin::FileDropTarget> dropTarget_;
    /// It has been saved or loaded, so that even an empty list is a change.
    bool hasProjectFile_ = false;
    HWND focusBeforeLock_;
    std::deque<Addition> waiting_;
    std::optional<TrackAdder> adder_;
};

}  // namespace tovan::brantor
