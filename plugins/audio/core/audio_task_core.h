#pragma once

#include "plugins/audio/core/preview.h"
#include "plugins/audio/core/project_keeper.h"
#include "plugins/audio/core/quick_find.h"
#include "plugins/audio/core/replaced_songs.h"
#include "plugins/audio/core/save_playlist.h"
#include "plugins/audio/core/task_controls.h"
#include "plugins/audio/core/tracks/track_editor.h"
#include "plugins/framework/file_drop_target.h"

namespace tovan::brantor {

/// All that the audio CD and the jukebox task do alike. It has an object for each part of the work,
/// passes commands on to them, and keeps what is shown up to date. It lives while the task's
/// controls are there, and takes what is under way along.
class AudioTaskCore {
  public:
    static constexpr int kAtEnd = TrackAdding::kAtEnd;

    AudioTaskCore(const plugin::TaskHost& host, std::unique_ptr<Compilation> disc);
    /// Before its end.
    void Unload();
    /// The user comes to the task, or leaves it.
    void setSeen(bool isSeen) { adding_.setSeen(isSeen); }

    const DiscKind& kind() const { return disc_->kind(); }
    TrackList& list() { return list_; }
    QuickFind& quickFind() { return quickFind_; }
    bool isRunning() const {
        return adding_.isRunning() || burn_.isRunning() || playlists_.isRunning();
    }
    bool canPreview() const { return preview_.isAvailable(); }

    /// The result for the launcher.
    LONG ExecCmd(CmdType command, const VARIANT& data);
    void setFinderBusy(bool busy) { busy_.setFinderBusy(busy); }
    /// Brings all that is shown up to date.
    void UpdateControls();
    void OnSelectionChanged();

    // Adding returns at once.
    void AddFiles(std::u16string_view addList) { adding_.AddFiles(addList); }
    void BrowseAndAddFiles() { adding_.BrowseAndAddFiles(); }
    void browseAndAddFolder() { adding_.browseAndAddFolder(); }
    void PasteFiles(int position = kAtEnd) { adding_.PasteFiles(position); }

    // Rows keep still while something is being added or recorded.
    void DeleteSelectedRows() { edit(&TrackEditor::DeleteSelectedRows); }
    void MoveSelectedUp() { edit(&TrackEditor::MoveSelectedUp); }
    void MoveSelectedDown() { edit(&TrackEditor::MoveSelectedDown); }
    void EditTrackProperties() { edit(&TrackEditor::EditTrackProperties); }
    /// Those of the selected rows, whose titles stay.
    void choosePresentFiles();
    void rename(int row, const std::u16string& title) { edit(&TrackEditor::rename, row, title); }

    /// With a question about tracks that a project cannot hold.
    bool maySave() const { return projects_.maySave(); }
    void SaveAsPlaylist();

  private:
    template <class... Arguments>
    void edit(void (TrackEditor::*change)(Arguments...), const auto&... arguments) {
        if (!isRunning()) (editor_.*change)(arguments...);
    }
    void record();
    bool isEngineRunning() const { return adding_.isExtracting() || burn_.isRunning(); }
    /// The list has other rows: what is shown of the disc follows.
    void refresh();
    /// By the user.
    void contentChanged();
    void LaunchDiscLabel() const;

    const plugin::TaskHost& host_;
    const std::unique_ptr<Compilation> disc_;
    TrackList list_;
    TaskControls controls_;
    QuickFind quickFind_;
    Preview preview_;
    BusyState busy_;
    PlaylistSaving playlists_;
    BurnFlow burn_;
    TrackAdding adding_;
    TrackEditor editor_;
    ReplacedSongs replaced_;
    ProjectKeeper projects_;
    const ComPtr<plugin::FileDropTarget> dropTarget_;
};

}  // namespace tovan::brantor
