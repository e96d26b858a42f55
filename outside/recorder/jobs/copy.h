#pragma once

#include <memory>

#include "outside/recorder/base/blocks.h"

namespace tovan::recorder {

/// All that a disc or an image holds, to be recorded again. Data alone becomes one track from block
/// 0 on, whatever its sessions were: it shows the same files, and fits on any disc. Sound keeps its
/// tracks and sessions.
Recording copyOf(std::shared_ptr<DiscReader> source);

}  // namespace tovan::recorder
