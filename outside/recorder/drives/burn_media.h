#pragma once

#include <optional>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/values.h"

namespace burn {
struct burn_drive;
}

namespace tovan::recorder {

class Device;

/// A kind of medium as units report it.
struct MediaProfile {
    int number = 0;
    Medium medium = Medium::none;
    int layers = 1;
    std::uint32_t ability = 0;
};
const MediaProfile& mediaProfile(int number);

/// Of the disc in a grabbed unit.
const MediaProfile& profileOf(burn::burn_drive* drive);

/// What to ask of a unit for a speed in hundredths; 0 for its fastest.
int kilobytesPerSecond(std::int32_t speed, Family family);
/// The other way, for all that a unit offers: from the fastest on, each once.
std::vector<int> speedsInHundredths(const std::vector<int>& kilobytes, Family family);
std::vector<int> speedsOfDisc(burn::burn_drive* drive);

std::uint32_t freeBlocks(burn::burn_drive* drive);
/// The blocks of its default format, for a disc that has none yet.
std::optional<std::uint32_t> sizeOnceFormatted(burn::burn_drive* drive);
struct DiscTraits {
    /// Only CDs and DVD-R media do; on others the laser would really write.
    bool takesTestWrites = false;
    /// It can take more after the next recording.
    bool staysOpen = false;
};
/// Of the disc in a grabbed unit, as it is now.
DiscTraits traitsOfDisc(burn::burn_drive* drive);

/// All that the unit tells of its disc. `reader` reads from that disc.
Disc describeDisc(burn::burn_drive* drive, Device& device, DiscReader& reader);

}  // namespace tovan::recorder
