#pragma once

#include "platform/base/types.h"

namespace tovan::launcher {

/// What a stop takes from who has asked for a task's work. Its run says so, and all who may stop it
/// go by this.
enum class StopCost {
    /// It was merely a look.
    nothing,
    /// Nobody has asked for it, and the next start does it again.
    doneAgain,
    /// Its task takes it up again once somebody comes there.
    comesAgain,
    /// What was still to be added to a project.
    additions,
    /// Only the verifying of what is complete.
    verifying,
    /// It still waits to begin, and would never be done.
    notBegun,
    /// What was done so far. Plug-ins that say nothing mean this.
    work,
    unfinishedFiles,
    /// The disc image that is being made.
    image,
    /// The disc in the drive, which may be spoiled. The work may also be one that cannot be
    /// stopped.
    disc,
};

enum class StoppedBy {
    cancelButton,
    /// The end of the program, by its user.
    closing,
    /// The end of the session.
    logOff,
};

/// Of a run whose progress pane has these flags.
StopCost stopCostOf(LONG progressFlags);
/// What its user is asked before that stop, or is told at the next start when nobody could ask. 0
/// when there is nothing to say.
int textAboutStop(StopCost cost, StoppedBy by);

}  // namespace tovan::launcher
