#pragma once

#include <memory>
#include <vector>

#include "outside/recorder/base/blocks.h"

namespace tovan::recorder {

/// Gives the tracks of a recording their blocks, one source each, and reads them on threads of
/// their own: the track at hand and the next few, so that slow sources work side by side.
void readAhead(Recording& recording, std::vector<std::unique_ptr<BlockSource>> sources);

}  // namespace tovan::recorder
