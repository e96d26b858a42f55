#pragma once

#include <optional>

#include "outside/recorder/library.h"

namespace tovan::recorder {

/// What was last seen of a unit and its disc.
struct UnitState {
    /// A new disc is becoming ready until it was read.
    UnitStatus status = UnitStatus::becomingReady;
    bool isReading = false;
    /// None with a status of ready is a disc that cannot be read.
    std::optional<Disc> disc;
    /// At which the unit writes the disc, from the fastest on, in hundredths.
    std::vector<int> speeds;
    /// Another one each time that another disc was read, or the same one with other contents.
    std::uint64_t reading = 0;
    /// Another one each time that the unit was plugged in; 0 while it is not.
    std::uint64_t connection = 0;
};

namespace library {

/// For all who must not wait for a unit. This never does.
inline constexpr Entry<Result(Unit unit, UnitState& state)> unitState{191};
/// Looks at the unit anew, however long that takes. What this process does with a unit shows in its
/// state without that.
inline constexpr Entry<Result(Unit unit)> lookAtUnit{192};

}  // namespace library

}  // namespace tovan::recorder
