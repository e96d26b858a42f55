#pragma once

#include <optional>
#include <span>
#include <vector>

#include "outside/recorder/joined_sounds.h"

namespace tovan::engine {

/// Decides how loud the tracks of an audio CD get.
struct TrackLevels {
    /// To which the loudest sample of each track is brought, as a part of full scale.
    std::optional<double> common;
    bool preEmphasis = false;

    /// Whether a track stays below the common level.
    bool isTooQuiet(const recorder::AudioPeaks& peaks) const;
    /// What each track is multiplied by.
    std::vector<double> gains(std::span<const recorder::MeasuredSound> tracks) const;
};

}  // namespace tovan::engine
