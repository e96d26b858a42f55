#pragma once

#include "outside/recorder/base/blocks.h"

namespace tovan::recorder {

/// Looks for what a computer would find in a data track. A track that cannot be read has nothing.
FileSystems findFileSystems(DiscReader& reader, const Track& track);

}  // namespace tovan::recorder
