#pragma once

#include <vector>

#include "plugins/framework/task_host.h"

namespace tovan::plugin {

/// What only one task at a time can work with: a drive, or a folder.
struct SharedPlace {
    std::u16string path;
    /// As its user knows it.
    std::u16string name;
    /// Of either engine; none for a folder.
    ComPtr<IUnknown> drive{};
    /// What the task reads there, an IDiscQv. Until it has its turn, whoever is asked whether that
    /// disc may be erased hears that it waits.
    ComPtr<IUnknown> original{};
};

SharedPlace placeOf(const PluginHost& host, IUnknown* drive);
/// For a task that reads the disc that is in the drive now.
SharedPlace placeOfOriginal(const PluginHost& host, IUnknown* drive);

/// The name of another task that works with the drive, an empty text when none does. Until it has
/// finished, nobody knows which disc will be in there.
std::u16string otherUserOf(const TaskHost& host, IUnknown* drive);

/// For the line beside the big button, while another task works with the drive: what a press would
/// do now. The task is started and waits for the other one, unless too many run already.
std::u16string startsAfterOther(const TaskHost& host, IUnknown* drive);

enum class Turn {
    taken,
    /// After another task, which may have left its disc in the drive. One on the open tray stays
    /// there until somebody was asked for a disc.
    takenOver,
    givenUp,
    /// Nothing more is to be done, nor told.
    programEnds,
};
constexpr bool isTaken(Turn turn) {
    return turn == Turn::taken || turn == Turn::takenOver;
}

/// Takes the task's turn at all these places, and keeps other tasks off them until UnusePaths().
/// Who finds one taken waits until all are free, those who came first before the others. A pane
/// names the task that has it, and there the user can give up, if they have not done so before.
/// Whoever waits holds none of them, so no two tasks wait for each other.
Turn takeTurn(const TaskHost& host, std::vector<SharedPlace> places);

}  // namespace tovan::plugin
