#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/system/volumes.h"

/// What a destination box lists.
namespace tovan::launcher {

/// One row. Its data is the engine's index of a drive, or negative.
struct Destination {
    static constexpr int kPlaceholder = -1;
    static constexpr int kBrowsedFolder = -2;
    /// All other rows count down from here.
    static constexpr int kFirstOther = -3;

    std::u16string text;
    /// Empty for the placeholder.
    std::u16string path;
    int data = kPlaceholder;

    friend bool operator==(const Destination&, const Destination&) = default;
};

struct DestinationFilter {
    bool opticalDrives = true;
    bool recorderOnly = true;
    bool dvdOnly = false;
    bool hardDrives = false;
    bool browse = false;
    /// The full description of drives to leave out, or its beginning and a "*".
    std::u16string deviceExcludes;
};

/// All that could be listed.
struct DestinationSources {
    struct OpticalDrive {
        Destination row;
        std::u16string fullDescription;
        bool recorder = false;
        bool dvdRecorder = false;
    };
    struct Disk {
        char16_t letter;
        DriveType type;
    };

    std::vector<OpticalDrive> drives;
    /// The drive that was chosen, as long as nobody knows what it can do: it is unplugged, or has
    /// just come back. What its user has chosen, no filter takes away.
    std::optional<Destination> chosen;
    std::vector<Disk> disks;
    /// The task's own, before and behind the drives. Their data is not looked at.
    std::vector<Destination> before;
    std::vector<Destination> after;
};

/// Never empty: a placeholder says that there is no recorder.
std::vector<Destination> listDestinations(const DestinationSources& sources,
                                          const DestinationFilter& filter);

/// The engine's drives and the machine's disks, as far as the filter wants any, for who has chosen
/// that path.
DestinationSources findDestinationSources(const DestinationFilter& filter,
                                          std::u16string_view chosen);

}  // namespace tovan::launcher
