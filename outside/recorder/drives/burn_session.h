#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/drives/burn_tools.h"
#include "outside/recorder/values.h"

namespace tovan::recorder {

/// Records to the disc in a grabbed unit. What the disc cannot take is refused before it is
/// touched.
void recordDisc(BurnTarget& target, Recording& recording, const WriteOptions& options,
                BurnTurn& turn);

}  // namespace tovan::recorder
