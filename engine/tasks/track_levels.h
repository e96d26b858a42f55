#pragma once

#include <optional>
#include <span>
#include <vector>

#include "outside/recorder/joined_sounds.h"

namespace tovan::engine {

struct TrackLevel {
    recorder::TrackVolume volume;
    /// It stays below the common level.
    bool isTooQuiet = false;
    /// It went beyond full scale, and people hear that it no longer does.
    bool isTurnedDown = false;
};

/// Decides how loud the tracks of an audio CD get. At a common level people hear all of them
/// equally loud, and that is as loud as the liveliest gets within full scale, but never less than
/// is usual for music: from there on the loudest moments are turned down instead.
struct TrackLevels {
    /// How far the loudest samples go at the common level, as a part of full scale.
    std::optional<double> common;
    bool preEmphasis = false;

    std::vector<TrackLevel> of(std::span<const recorder::MeasuredSound> tracks) const;
};

}  // namespace tovan::engine
