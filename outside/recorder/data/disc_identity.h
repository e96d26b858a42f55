#pragma once

#include "outside/recorder/base/blocks.h"

/// Which disc it is. Labels and sizes do not tell: people have many discs called "Backup".
namespace tovan::recorder {

/// A sum over the kind of medium, where the tracks lie, and over the beginnings of the first and of
/// the newest session of data: their dates, and what leads to their files. 0 for a blank disc.
std::uint64_t fingerprintOf(DiscReader& reader, const Disc& disc);

/// Whether both are readings of one disc to which nobody has written in between.
inline bool isSameDisc(const Disc& one, const Disc& other) {
    return one.medium == other.medium && one.fingerprint == other.fingerprint;
}

}  // namespace tovan::recorder
