#pragma once

#include <optional>
#include <string>

#include "launcher/frames/media/disc_facts.h"
#include "platform/system/volumes.h"

/// What the media area says about a destination, and how full its gauge is.
namespace tovan::launcher {

/// What a task wants to record, and how it wants that shown.
struct ProjectSize {
    /// A mode of BitbudgetStyleType, and its bits for estimates.
    LONG style = 0;
    std::int64_t kilobytes = 0;
    int seconds = 0;
    ByDiscKind<LONG> discs;
};

struct Capacity {
    /// One or more lines.
    std::u16string text;
    /// Above 100 by as much as the project is too large.
    int percent = 0;

    bool isOverfull() const { return percent > 100; }
    friend bool operator==(const Capacity&, const Capacity&) = default;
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
