#include "engine/tasks/track_levels.h"

#include <algorithm>

namespace tovan::engine {
namespace {

using recorder::AudioPeaks;
using recorder::MeasuredSound;

/// Quiet music takes no more than 24 dB.
constexpr double kMostGain = 16;

/// What brings a track to a level, both as parts of full scale. Below -50 dB there is no music, and
/// the noise of a silent track must stay unheard.
double gainToLevel(double peak, double level) {
    constexpr double kQuietestMusic = 0.003;
    return peak < kQuietestMusic ? 1 : level / peak;
}

/// What all tracks are lowered by, so that none is limited when its highs are raised. It is the
/// same for each: music that goes on from one to the next must not change its volume.
double roomForHighs(std::span<const MeasuredSound> tracks, std::span<const double> gains) {
    double loudest = 1;
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        const AudioPeaks& peaks = tracks[i].peaks;
        // What is still beyond full scale is limited to that, here as by every player.
        const double gain = gains[i] / std::max(1.0, gains[i] * peaks.plain);
        loudest = std::max(loudest, gain * peaks.emphasized);
    }
    return 1 / loudest;
}

}  // namespace

bool TrackLevels::isTooQuiet(const AudioPeaks& peaks) const {
    return common && gainToLevel(peaks.plain, *common) > kMostGain;
}

std::vector<double> TrackLevels::gains(std::span<const MeasuredSound> tracks) const {
    std::vector<double> gains = gainsWithinFullScale(tracks);
    if (common) {
        std::ranges::transform(tracks, gains.begin(), [&](const MeasuredSound& track) {
            return std::min(gainToLevel(track.peaks.plain, *common), kMostGain);
        });
    }
    if (preEmphasis) {
        const double room = roomForHighs(tracks, gains);
        for (double& gain : gains) gain *= room;
    }
    return gains;
}

}  // namespace tovan::engine
