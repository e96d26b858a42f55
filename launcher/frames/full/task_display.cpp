#include "launcher/frames/full/task_display.h"

#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/command_ids.h"
#include "launcher/suite_skin/menu_ids.h"
#include "launcher/suite_skin/string_ids.h"

namespace tovan::launcher {

namespace {

using Button = ActionDisplay::Button;
using Symbol = MediaDisplay::Symbol;

Button buttonFor(const std::optional<TaskState>& task) {
    if (!task || !task->showsAction || task->complete || task->error) return Button::none;
    return task->progress ? Button::cancel : Button::action;
}

std::u16string usualStatus(const TaskState& task) {
    if (task.progress && !(task.progressFlags & PSFT_DontShowStatusText)) {
        // A button that can be pressed speaks for itself, and the step stands above.
        const bool isPuzzling = !task.mayCancel && !task.isStopping;
        return isPuzzling ? LoadResString(text::kCannotCancel) : u"";
    }
    return task.canStart ? LoadResString(text::kClickActionButton) : u"";
}

Symbol symbolFor(const TaskState& task, AreaKind area, DestinationKind destination) {
    if (area == AreaKind::playback) return Symbol::none;
    if (destination == DestinationKind::hardDisk &&
        (area == AreaKind::destination || (task.takesFolders() && !task.customBudget()))) {
        return Symbol::hardDisk;
    }
    if (!task.customBudget()) {
        return (task.budgetStyle & BBST_ModeMask) == BBST_Spanning ? Symbol::spanning
                                                                   : Symbol::gauge;
    }
    switch (task.customIcon) {
        case BBIT_Normal:
            return Symbol::gauge;
        case BBIT_Spanning:
            return Symbol::spanning;
        case BBIT_HardDrive:
            return Symbol::hardDisk;
        default:
            return Symbol::none;
    }
}

/// What the line beside the button says follows the gauge. What a task says there of its start
/// would read as what Cancel does, unless its window is still to be seen.
std::u16string statusOf(const TaskState& task, bool warns) {
    if (buttonFor(task) == Button::cancel && !(task.progressFlags & PSFT_HideProgressPane))
        return usualStatus(task);
    if (!warns) return task.actionStatus.empty() ? usualStatus(task) : task.actionStatus;
    return task.overfullStatus.empty() ? LoadResString(text::kTooLargeForDisc)
                                       : task.overfullStatus;
}

/// A backup's result may be that of a schedule. What is chosen for the next one is another place.
bool isResultElsewhere(const TaskState& task) {
    return (task.complete || task.error) && task.takesFolders();
}

}  // namespace

bool isCommandEnabled(int command, const std::optional<TaskState>& task) {
    switch (command) {
        case command::kAction:
            return buttonFor(task) == Button::action && task->canStart;
        case command::kActionCancel:
            return buttonFor(task) == Button::cancel && task->mayCancel;
        case menu::kSave:
        case menu::kSaveAs:
            return task && task->canSave;
        case command::kHelp:
            return task && task->showsHelp;
        case command::kTutorial:
            return task && task->showsTutorial;
        // The mini-mode view has no place for an error.
        case command::kSwitchToMiniMode:
        case menu::kMiniMode:
            return !task || !task->error;
        default:
            return true;
    }
}

ActionDisplay actionDisplay(const std::optional<TaskState>& task) {
    if (!task) return {};
    const Button button = buttonFor(task);
    const bool warns = task->isOverfull && button == Button::action;
    return {.button = button,
            .enabled = isCommandEnabled(
                button == Button::cancel ? command::kActionCancel : command::kAction, task),
            // A page that starts no work has nothing to announce.
            .title = !task->showsAction          ? u""
                     : task->actionTitle.empty() ? task->name
                                                 : task->actionTitle,
            .status = statusOf(*task, warns),
            .warns = warns,
            .verb = task->actionText};
}

MediaDisplay mediaDisplay(const TaskState& task, AreaKind area, DestinationKind destination) {
    if (area == AreaKind::destination && isResultElsewhere(task)) return {};
    const bool box = area == AreaKind::destination && !(task.destinationStyle & DSST_Hide);
    return {.symbol = symbolFor(task, area, destination),
            .info = area != AreaKind::playback,
            .box = box,
            .boxEnabled =
                box && !(task.destinationStyle & DSST_Disable) && !task.complete && !task.error,
            .eject = area == AreaKind::destination && destination == DestinationKind::disc,
            .progress = area == AreaKind::progress,
            .playback = area == AreaKind::playback};
}

}  // namespace tovan::launcher
