#pragma once

#include "launcher/hubapi/interfaces/task_types.h"

namespace tovan {

/// Among the complete pane's flags: the work has ended, but something was left out. The pane shows
/// a warning in place of its tick.
inline constexpr CompleteFlagType CFT_Incomplete{0x100};

}  // namespace tovan
