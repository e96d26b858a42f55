#pragma once

#include "launcher/hubapi/interfaces/task_types.h"

namespace tovan {

/// Among the complete pane's flags: the work has ended, but something was left out. The pane shows
/// a warning in place of its tick.
inline constexpr CompleteFlagType CFT_Incomplete{0x100};

// Among the progress pane's flags: what a stop leaves, at most one of them. The launcher says so
// when it asks whether to stop; without any, only that the user's own files stay as they are.

/// The disc in the drive, which may be spoiled.
inline constexpr ProgressScreenFlagType PSFT_WritesDisc{0x100};
/// No disc image, though one is being made.
inline constexpr ProgressScreenFlagType PSFT_MakesImage{0x200};
/// The files that are finished by then.
inline constexpr ProgressScreenFlagType PSFT_KeepsFinished{0x400};

}  // namespace tovan
