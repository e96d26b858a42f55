#pragma once

#include "outside/recorder/base/blocks.h"

namespace tovan::recorder {

/// Reads blocks of a track. A data track of a CD may end with two that no unit can read, though it
/// counts them: they are zeros.
void readTrack(DiscReader& disc, const Track& track, std::uint32_t block,
               std::span<std::byte> into);

}  // namespace tovan::recorder
