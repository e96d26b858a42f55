#pragma once

#include <optional>
#include <span>
#include <vector>

#include "outside/recorder/values.h"

namespace tovan::engine {

/// A track of an audio CD, as its check has found it.
struct MeasuredTrack {
    recorder::AudioFile file;
    recorder::AudioPeaks peaks;
    /// There is no pause before it.
    bool isJoined = false;
};

/// Decides how loud the tracks of an audio CD get.
struct TrackLevels {
    /// To which the loudest sample of each track is brought, as a part of full scale.
    std::optional<double> common;
    bool preEmphasis = false;

    /// Whether a track stays below the common level.
    bool isTooQuiet(const recorder::AudioPeaks& peaks) const;
    /// What each track is multiplied by.
    std::vector<double> gains(std::span<const MeasuredTrack> tracks) const;
};

}  // namespace tovan::engine
