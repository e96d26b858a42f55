#pragma once

#include "launcher/core/tasks/prop_bag.h"

/// The properties of the task manager and of each task's objects. A sender stores the value and
/// then notifies the id; listeners read it back. The same id means different things in different
/// objects.
namespace tovan::launcher {

/// The task manager's own.
namespace prop {

/// Whether the notified task has become active or stopped being so.
inline constexpr Property<bool> kActive{1};
/// The task list has finished activating the task.
inline constexpr Property<void> kPostActivate{34};
inline constexpr Property<bool> kMiniMode{30};
/// Its user has been led to the task for a report that it does not show yet.
inline constexpr Property<void> kReportsWanted{38};

// Commands; see TaskMgr::sendCommand().
inline constexpr Property<LONG> kCommand{2};
inline constexpr Property<VARIANT> kCommandData{3};
inline constexpr Property<LONG> kCommandAnswer{4};

/// What is chosen in the destination box.
inline constexpr Property<BSTR> kDestination{5};

// Options
inline constexpr Property<LPARAM> kOptionPageWindow{6};
inline constexpr Property<LONG> kOptionPageId{7};
inline constexpr Property<bool> kSaveOptions{10};
inline constexpr Property<void> kOptionsOpened{22};
/// True when they were saved.
inline constexpr Property<bool> kOptionsClosed{23};

/// The window name of a command task that the user has chosen.
inline constexpr Property<BSTR> kCommandTask{12};

// Projects
/// kCommandAnswer then says whether the task has taken it.
inline constexpr Property<BSTR> kLoadProject{17};
/// The plug-in's own part of that file, if it has been taken out.
inline constexpr Property<BSTR> kProjectData{18};
/// See TaskMgr::saveProject().
inline constexpr Property<BSTR> kSaveProject{19};
/// A SaveResult.
inline constexpr Property<LONG> kSaveResult{36};
inline constexpr Property<bool> kMayClose{26};
inline constexpr Property<bool> kMaySave{27};

// Trays
inline constexpr Property<bool> kMayMoveMedia{24};
inline constexpr Property<BSTR> kDriveToMove{25};
inline constexpr Property<BSTR> kDriveMoved{33};
/// ui_prop::kDrivesChanged of any task, for all of them. Also when drives come and go, and when so
/// many tasks run that no other may start, or no longer.
inline constexpr Property<void> kDrivesChanged{37};

// The file view
inline constexpr Property<void> kContainerChangeBegin{14};
inline constexpr Property<void> kContainerChangeEnd{15};
inline constexpr Property<void> kContainerChange{16};
inline constexpr Property<void> kContainerOverflow{35};
inline constexpr Property<BSTR> kFolderShown{21};
/// 0 while it is idle.
inline constexpr Property<LONG> kFileViewActivity{28};

// Quick find
inline constexpr Property<BSTR> kFilesToAdd{13};
inline constexpr Property<void> kStartScan{20};
inline constexpr Property<bool> kQuickFindBusy{29};

}  // namespace prop

/// A command beside those of CmdType: the user wants to stop. Answered with 1 when the run is to be
/// aborted.
inline constexpr LONG kCancelRequest = -516;

enum class SaveResult : LONG {
    saved,
    nothingToSave,
    /// The user has been told why. Nothing may go on that would lose the work.
    notSaved,
};

/// What a plug-in as a whole is asked for; the arguments are properties of the task manager.
enum class PluginRequest {
    initOptionPage = 8,
    restoreOptionDefaults = 9,
    closeOptionPage = 10,
    deleteOptionPage = 11,
    executeCommandTask = 12,
    loadProjectFile = 17,
};

/// What the launcher keeps in a HubTaskUI beside the TPLT_, TPST_ and TPBT_ properties.
namespace ui_prop {

inline constexpr Property<bool> kWebTask{-1000};
inline constexpr Property<bool> kShowNavigation{-998};
inline constexpr Property<bool> kCanGoBack{-997};
inline constexpr Property<bool> kCanGoForward{-996};
/// The entry of the control area that was chosen last.
inline constexpr Property<GUID> kControlArea{-995};
inline constexpr Property<void> kDestinationsChanged{-994};
/// The task has taken a drive or folder for its work, let go of one, or found another disc in its
/// drive, of which the engine tells nobody else before the task has ended.
inline constexpr Property<void> kDrivesChanged{-993};
/// How the project fits one of the task's destinations.
inline constexpr Property<void> kCapacity{-992};

}  // namespace ui_prop

namespace progress_prop {

inline constexpr Property<LONG> kFlags{-1000};
inline constexpr Property<BSTR> kTitle{-999};
inline constexpr Property<BSTR> kStatus{-998};
inline constexpr Property<LONG> kPercent{-997};
inline constexpr Property<LONG> kSecondsRemaining{-996};
inline constexpr Property<BSTR> kExtraInfo{-995};
inline constexpr Property<bool> kShown{-994};
inline constexpr Property<bool> kAborted{-993};
/// How many ask whether to stop the run: one for its Cancel, and one for closing.
inline constexpr Property<LONG> kOpenQuestions{-992};
/// The question that is on the screen; empty for none.
inline constexpr Property<BSTR> kStopQuestion{-991};
/// The run has come to where it would change its disc, and stands still until that is answered.
inline constexpr Property<bool> kAwaitsAnswer{-990};
/// How many questions of the task its user has yet to answer.
inline constexpr Property<LONG> kTaskQuestions{-989};

}  // namespace progress_prop

namespace complete_prop {

inline constexpr Property<LONG> kFlags{-1000};
inline constexpr Property<BSTR> kText{-999};
inline constexpr Property<bool> kShown{-998};

}  // namespace complete_prop

namespace error_prop {

inline constexpr Property<LONG> kFlags{-1000};
inline constexpr Property<BSTR> kText{-999};
inline constexpr Property<BSTR> kAdvancedText{-998};
inline constexpr Property<BSTR> kRetryText{-997};
inline constexpr Property<bool> kShown{-996};
inline constexpr Property<LONG> kExplainCode{-995};

}  // namespace error_prop

/// Of a HubPlayControl.
namespace play_prop {

// While the task drives the player
inline constexpr Property<bool> kShowControls{0};
inline constexpr Property<bool> kEnableNext{1};
inline constexpr Property<bool> kEnablePrevious{2};
inline constexpr Property<bool> kEnablePlay{3};
inline constexpr Property<BSTR> kFile{4};
/// Comes with the three texts below.
inline constexpr Property<BSTR> kTitledFile{11};
inline constexpr Property<BSTR> kTitle{12};
inline constexpr Property<BSTR> kAlbum{13};
inline constexpr Property<BSTR> kArtist{14};

// While quick find does
inline constexpr Property<bool> kQuickFindEnableNext{5};
inline constexpr Property<bool> kQuickFindEnablePrevious{6};
inline constexpr Property<bool> kQuickFindEnablePlay{7};
inline constexpr Property<BSTR> kQuickFindFile{8};
inline constexpr Property<BSTR> kQuickFindCDTrack{10};

/// The view shows the player's controls.
inline constexpr Property<bool> kPlaybackAreaChosen{9};

}  // namespace play_prop

}  // namespace tovan::launcher
