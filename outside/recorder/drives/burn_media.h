#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/values.h"

namespace burn {
struct burn_drive;
}

namespace tovan::recorder {

/// A kind of medium as units report it.
struct MediaProfile {
    int number = 0;
    Medium medium = Medium::none;
    int layers = 1;
    std::uint32_t ability = 0;
};
const MediaProfile& mediaProfile(int number);

/// Single speed, as units count it.
int kilobytesPerSecond(Family family);

/// All that the unit tells of its disc. `reader` reads from that disc.
Disc describeDisc(burn::burn_drive* drive, DiscReader& reader);

}  // namespace tovan::recorder
