#pragma once

#include <optional>
#include <string>

#include "launcher/core/task_objects/capacity.h"
#include "launcher/frames/media/disc_facts.h"
#include "platform/system/volumes.h"

/// What the media area says about a destination, and how full its gauge is.
namespace tovan::launcher {

/// Sound counts like data: in blocks of 2 KB, of which a second takes 75.
inline constexpr int kKilobytesPerSecond = 150;

/// What a task wants to record, and how it wants that shown.
struct ProjectSize {
    /// A mode of BitbudgetStyleType, and its bits for estimates.
    LONG style = 0;
    std::int64_t kilobytes = 0;
    ByDiscKind<LONG> discs;
};

/// "Audio CD", "Blank DVD-R".
std::u16string GetMediaTypeText(const DiscFacts& disc);
/// The blank disc that the simulated recorder will take for the project. Nothing when it records on
/// the one that is in, and for a real drive.
std::optional<DiscFacts> newDiscFor(const ProjectSize& project, const DriveFacts& drive,
                                    const UsualSizes& usual);
/// How the project fits into the drive.
Capacity capacityFor(const ProjectSize& project, const DriveFacts& drive, const UsualSizes& usual);
std::u16string hardDiskText(const DiskSpace& space);

}  // namespace tovan::launcher
