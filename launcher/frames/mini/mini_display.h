#pragma once

/// What the mini view shows, as a function of how its task stands.
namespace tovan::launcher {

enum class MiniState { none, task, progress, complete, selector };

struct MiniTaskFacts {
    /// The view shows it with its own title, drop area and destination box.
    bool discTask = false;
    bool spanning = false;
    bool showAction = true;
    bool canStart = true;
    bool showOpenFile = true;
};

struct MiniDisplay {
    bool taskSelectButton = false;
    bool taskWindow = false;
    bool actionButton = false;
    bool actionEnabled = false;
    bool openFileButton = false;
    /// With the destination box.
    bool dropArea = false;
    bool gauge = false;
    bool spanningImage = false;

    friend bool operator==(const MiniDisplay&, const MiniDisplay&) = default;
};

constexpr MiniDisplay miniDisplay(MiniState state, const MiniTaskFacts& task) {
    if (state == MiniState::selector) return {};
    if (state != MiniState::task) return {.taskSelectButton = true, .gauge = true};
    return {.taskSelectButton = true,
            .taskWindow = !task.discTask,
            .actionButton = task.showAction,
            .actionEnabled = task.canStart,
            .openFileButton = task.showOpenFile,
            .dropArea = task.discTask,
            .gauge = !(task.discTask && task.spanning),
            .spanningImage = task.discTask && task.spanning};
}

}  // namespace tovan::launcher
