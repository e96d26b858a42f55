#pragma once

#include "launcher/hubapi/interfaces/pane_flags.h"

namespace tovan::launcher {

/// What has come of a task's run, the worst last. Whoever shows a sign of it chooses that by this.
enum class Outcome { complete, incomplete, failed };

/// Of a run whose complete pane has these flags.
constexpr Outcome outcomeOf(LONG completeFlags) {
    return completeFlags & CFT_Incomplete ? Outcome::incomplete : Outcome::complete;
}

}  // namespace tovan::launcher
