#pragma once

#include <optional>
#include <string>

#include "launcher/hubapi/interfaces/task_types.h"

/// What the full-mode view shows and enables for the state of the current task.
namespace tovan::launcher {

/// What a task has asked for; as it is made, that of a task that has asked for nothing.
struct TaskState {
    std::u16string name;
    std::u16string actionText;
    std::u16string actionTitle;
    std::u16string actionStatus;
    std::u16string overfullStatus;
    bool showsAction = true;
    /// Else it is at work, perhaps behind a message, or lacks something.
    bool canStart = true;
    bool showsHelp = true;
    bool showsTutorial = false;
    bool canSave = false;
    /// The gauge tells by how much the project is too large.
    bool isOverfull = false;

    // Its panes
    bool progress = false;
    bool complete = false;
    bool error = false;
    LONG progressFlags = PSFT_Default;
    bool mayCancel = true;
    /// The user has cancelled it, and it is coming to its end.
    bool isStopping = false;

    // Its destination
    LONG destinationStyle = DSST_Optical | DSST_RecordOnly;
    LONG budgetStyle = BBST_Default;
    LONG customIcon = BBIT_Normal;

    /// It may be a folder, whatever is chosen now.
    bool takesFolders() const { return destinationStyle & (DSST_Browse | DSST_ShowHDDPaths); }
    bool customBudget() const { return (budgetStyle & BBST_ModeMask) == BBST_Custom; }
};

/// For the menu and the buttons alike. Without a state no task is current.
bool isCommandEnabled(int command, const std::optional<TaskState>& task);

struct ActionDisplay {
    /// They share one place.
    enum class Button { none, action, cancel };

    Button button = Button::none;
    bool enabled = false;
    std::u16string title;
    std::u16string status;
    /// The status tells why nothing can begin yet.
    bool warns = false;
    /// On the action button; empty keeps what it says.
    std::u16string verb;

    friend bool operator==(const ActionDisplay&, const ActionDisplay&) = default;
};
ActionDisplay actionDisplay(const std::optional<TaskState>& task);

/// What the middle of the view is given to.
enum class AreaKind { none, progress, destination, playback, plugin };
enum class DestinationKind { none, disc, newImage, hardDisk, other };

struct MediaDisplay {
    enum class Symbol { none, gauge, spanning, hardDisk };

    Symbol symbol = Symbol::none;
    bool info = false;
    bool box = false;
    bool boxEnabled = false;
    bool eject = false;
    bool progress = false;
    bool playback = false;

    friend bool operator==(const MediaDisplay&, const MediaDisplay&) = default;
};
MediaDisplay mediaDisplay(const TaskState& task, AreaKind area, DestinationKind destination);

}  // namespace tovan::launcher
