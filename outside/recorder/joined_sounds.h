#pragma once

#include <algorithm>
#include <span>
#include <tuple>
#include <utility>
#include <vector>

#include "outside/recorder/values.h"

/// Which sounds were cut from one recording, and how loud that gets: the same for the files of an
/// audio disc and for those of a cue sheet.
namespace tovan::recorder {

/// A file as its check has found it.
struct MeasuredSound {
    AudioFile file;
    AudioPeaks peaks;
    /// It goes on where the one before ends: one recording was cut into both.
    bool goesOn = false;
};

/// Some files count in whole numbers where 1 is full scale for others, and so go beyond this.
inline constexpr double kLoudestMusic = 16;

/// Whether `next` may go on where `sound` ends, if there is no pause between them.
inline bool canGoOn(const MeasuredSound& sound, const MeasuredSound& next) {
    const auto kindOf = [](const MeasuredSound& each) {
        return std::tuple(each.file.sampleRate, each.file.coding, each.peaks.plain > kLoudestMusic);
    };
    return kindOf(sound) == kindOf(next);
}

/// How far the music of a file goes beyond full scale; 1 if it doesn't. Lossy coding adds to the
/// loudest samples, which every player cuts, so such music stays as loud as it is known.
inline double excessOf(const MeasuredSound& sound) {
    return sound.file.isFloat ? std::max(1.0, sound.peaks.plain) : 1;
}

/// What each is multiplied by, so that what is beyond full scale is turned down by as much as it
/// needs. A recording that was cut into several keeps one volume.
inline std::vector<double> gainsWithinFullScale(std::span<const MeasuredSound> sounds) {
    std::vector<double> gains;
    double excess = 1;
    for (std::size_t next = 1; next <= sounds.size(); ++next) {
        excess = std::max(excess, excessOf(sounds[next - 1]));
        if (next < sounds.size() && sounds[next].goesOn) continue;
        gains.resize(next, 1 / std::exchange(excess, 1));
    }
    return gains;
}

}  // namespace tovan::recorder
