#pragma once

#include "launcher/hubapi/interfaces/task_types.h"

namespace tovan {

/// Among the complete pane's flags: the work has ended, but something was left out. The pane shows
/// a warning in place of its tick.
inline constexpr CompleteFlagType CFT_Incomplete{0x100};

// Among the progress pane's flags: what a stop leaves, at most one of them. Whoever asks whether to
// stop the run, or tells that it was stopped, says so; without any, only that the user's own files
// stay as they are.

/// All of it: the run is merely a look, or its project or the next start comes back to it.
inline constexpr ProgressScreenFlagType PSFT_ComesBack{0x800};
/// Nothing at all: what its user has asked for still waits to begin.
inline constexpr ProgressScreenFlagType PSFT_HasNotBegun{0x1000};
/// A project without what was still to be added to it.
inline constexpr ProgressScreenFlagType PSFT_FillsProject{0x2000};
/// The disc in the drive, which may be spoiled.
inline constexpr ProgressScreenFlagType PSFT_WritesDisc{0x100};
/// No disc image, though one is being made.
inline constexpr ProgressScreenFlagType PSFT_MakesImage{0x200};
/// The disc or its image, which is complete, but not verified.
inline constexpr ProgressScreenFlagType PSFT_OnlyVerifies{0x4000};
/// The files that are finished by then.
inline constexpr ProgressScreenFlagType PSFT_KeepsFinished{0x400};

}  // namespace tovan
