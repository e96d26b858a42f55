#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/progress.h"

namespace tovan::recorder {

/// Reads the first blocks of a recording here and now, and has them given out later. Throws what
/// keeps them from being read.
void readFirstBlocks(Recording& recording, const Progress& progress);

}  // namespace tovan::recorder
