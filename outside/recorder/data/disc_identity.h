#pragma once

#include "outside/recorder/base/blocks.h"

/// Which disc it is. Labels and sizes do not tell: people have many discs called "Backup".
namespace tovan::recorder {

/// Of where the tracks lie, and of the beginnings of the first and of the newest session of data:
/// their dates, and what leads to their files. Empty for a blank disc.
Fingerprint fingerprintOf(DiscReader& reader, const Disc& disc);

}  // namespace tovan::recorder
