#pragma once

#include <span>

#include "outside/recorder/base/blocks.h"

namespace tovan::recorder {

/// Where the next session of a disc can begin, once its last one is written.
std::uint32_t nextSessionAfter(const Disc& disc);

/// Adds the tracks of a recording to the description of a disc, each in its place. Answers the
/// first that is new. Throws `doesNotFit` when they are too many or too long.
std::size_t placeTracks(Disc& disc, const Recording& recording);

}  // namespace tovan::recorder
