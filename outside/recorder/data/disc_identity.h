#pragma once

#include "outside/recorder/base/blocks.h"

/// Which disc it is. Labels and sizes do not tell: people have many discs called "Backup".
namespace tovan::recorder {

/// Of where the tracks lie, and of the beginnings of the first and of the newest session of data:
/// their dates, and what leads to their files. Empty for a blank disc.
Fingerprint fingerprintOf(DiscReader& reader, const Disc& disc);

/// Whether both are readings of one disc to which nobody has written in between. Blocks that could
/// not be read are no difference, but something must agree: two damaged discs may look alike.
bool isSameDisc(const Disc& one, const Disc& other);

}  // namespace tovan::recorder
