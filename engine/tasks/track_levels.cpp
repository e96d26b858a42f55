#include "engine/tasks/track_levels.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace tovan::engine {
namespace {

using recorder::AudioPeaks;

/// Quiet music takes no more than 24 dB.
constexpr double kMostGain = 16;

/// What brings a track to a level, both as parts of full scale. Below -50 dB there is no music, and
/// the noise of a silent track must stay unheard.
double gainToLevel(double peak, double level) {
    constexpr double kQuietestMusic = 0.003;
    return peak < kQuietestMusic ? 1 : level / peak;
}

/// How far the music of a track goes beyond full scale; 1 if it doesn't. Lossy coding adds to the
/// loudest samples, which every player cuts, so their songs stay as loud as they are known.
double excessOf(const MeasuredTrack& track) {
    return track.file.isFloat ? std::max(1.0, track.peaks.plain) : 1;
}

/// Turns down what is beyond full scale, by as much as it needs. A recording that was cut into
/// tracks keeps one volume.
std::vector<double> gainsWithinFullScale(std::span<const MeasuredTrack> tracks) {
    std::vector<double> gains;
    double excess = 1;
    for (std::size_t next = 1; next <= tracks.size(); ++next) {
        excess = std::max(excess, excessOf(tracks[next - 1]));
        if (next < tracks.size() && tracks[next].goesOn) continue;
        gains.resize(next, 1 / std::exchange(excess, 1));
    }
    return gains;
}

/// What all tracks are lowered by, so that none is limited when its highs are raised. It is the
/// same for each: music that goes on from one to the next must not change its volume.
double roomForHighs(std::span<const MeasuredTrack> tracks, std::span<const double> gains) {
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

bool canGoOn(const MeasuredTrack& track, const MeasuredTrack& next) {
    // Some files count in whole numbers where 1 is full scale for others.
    constexpr double kLoudestMusic = 16;
    const auto kindOf = [](const MeasuredTrack& each) {
        return std::tuple(each.file.sampleRate, each.file.coding, each.peaks.plain > kLoudestMusic);
    };
    return kindOf(track) == kindOf(next);
}

bool TrackLevels::isTooQuiet(const AudioPeaks& peaks) const {
    return common && gainToLevel(peaks.plain, *common) > kMostGain;
}

std::vector<double> TrackLevels::gains(std::span<const MeasuredTrack> tracks) const {
    std::vector<double> gains = gainsWithinFullScale(tracks);
    if (common) {
        std::ranges::transform(tracks, gains.begin(), [&](const MeasuredTrack& track) {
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
