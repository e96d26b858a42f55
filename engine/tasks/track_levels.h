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
    /// It goes on where the track before ends: one recording was cut into both.
    bool goesOn = false;
};

/// Whether `next` may go on where `track` ends, if there is no pause between them.
bool canGoOn(const MeasuredTrack& track, const MeasuredTrack& next);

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
