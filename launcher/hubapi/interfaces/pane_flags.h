#pragma once

#include "launcher/hubapi/interfaces/task_types.h"

namespace tovan {

/// Among the complete pane's flags: the work has ended, but something was left out. The pane shows
/// a warning in place of its tick.
inline constexpr CompleteFlagType CFT_Incomplete{0x100};

/// Among the progress pane's flags: a stop may spoil the disc in the drive. The launcher says so
/// when it asks whether to stop.
inline constexpr ProgressScreenFlagType PSFT_WritesDisc{0x100};

}  // namespace tovan
