#pragma once

#include <memory>

#include "outside/recorder/base/blocks.h"

namespace tovan::recorder {

/// All that a disc or an image holds, to be recorded again. A disc with sound or with mode 2 keeps
/// its tracks and sessions; any other becomes copyOfData().
Recording copyOf(std::shared_ptr<DiscReader> source);

/// One track from block 0 on, whatever the sessions were: it shows the same files, and fits on any
/// disc. Throws `notPossible` for a disc that would not.
Recording copyOfData(std::shared_ptr<DiscReader> source);

}  // namespace tovan::recorder
