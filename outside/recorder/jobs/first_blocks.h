#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/progress.h"

namespace tovan::recorder {

/// Reads so many bytes of a recording here and now, rounded up to whole runs of kChunk, and has
/// them given out later. Throws what keeps them from being read.
void readFirstBlocks(Recording& recording, std::size_t bytes, const Progress& progress);

}  // namespace tovan::recorder
