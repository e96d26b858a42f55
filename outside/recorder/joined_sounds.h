#pragma once

#include <algorithm>
#include <span>
#include <utility>
#include <vector>

#include "outside/recorder/values.h"

/// What files have to do with each other that follow without a pause, and how loud that makes them:
/// the same for the files of an audio disc and for those of a cue sheet.
namespace tovan::recorder {

/// A file as its check has found it.
struct MeasuredSound {
    AudioFile file;
    AudioPeaks peaks;
    /// No pause lies between this and the sound before.
    bool followsAtOnce = false;
};

/// Some files count in whole numbers where 1 is full scale for others, and so go beyond this.
inline constexpr double kLoudestMusic = 16;

inline bool haveOneScale(const MeasuredSound& sound, const MeasuredSound& next) {
    return (sound.peaks.plain > kLoudestMusic) == (next.peaks.plain > kLoudestMusic);
}

/// Whether the samples of `next` go on where those of `sound` end, so that both are converted to
/// the rate of a CD as one. Songs that only follow each other lose nothing by that.
inline bool samplesGoOn(const MeasuredSound& sound, const MeasuredSound& next) {
    return next.followsAtOnce && haveOneScale(sound, next) &&
           sound.file.sampleRate == next.file.sampleRate;
}

/// The power below which there is nothing to hear.
inline constexpr double kSilentPower = 1e-7;
inline constexpr std::size_t kTenthOfSecond = AudioMoment::kPerSecond / 10;

/// The mean of all these moments.
inline double powerOf(std::span<const AudioMoment> moments) {
    double sum = 0;
    for (const AudioMoment& moment : moments) sum += moment.power;
    return sum / static_cast<double>(moments.size());
}

/// Whether nothing speaks against both being parts of one album.
inline bool mayBelongTogether(const MeasuredSound& sound, const MeasuredSound& next) {
    const bool areTagged = !sound.file.album.empty() && !next.file.album.empty();
    return next.followsAtOnce && haveOneScale(sound, next) &&
           (!areTagged || sound.file.album == next.file.album);
}

/// Whether people hear one recording that was cut into both, as in a live album, whatever kinds of
/// files those are. Songs that only follow each other are silent at one end at least, or come from
/// different albums.
inline bool isOneRecording(const MeasuredSound& sound, const MeasuredSound& next) {
    constexpr double kQuiet = 3e-5;
    const std::span ending(sound.peaks.moments);
    const std::span beginning(next.peaks.moments);
    if (!mayBelongTogether(sound, next)) return false;
    if (ending.size() < kTenthOfSecond || beginning.size() < kTenthOfSecond) return false;
    const double before = powerOf(ending.last(kTenthOfSecond));
    const double after = powerOf(beginning.first(kTenthOfSecond));
    const auto [quieter, louder] = std::minmax(before, after);
    if (sound.file.album.empty() || next.file.album.empty())
        return quieter > std::max(kQuiet, louder / 10);
    // An album may also be cut right before a beat, or in a hush whose noise goes on.
    return quieter > kQuiet || quieter > std::max(kSilentPower, louder / 2);
}

/// How far the music of a file goes beyond full scale; 1 if it doesn't. Lossy coding adds to the
/// loudest samples, which every player cuts, so such music stays as loud as it is known.
inline double excessOf(const MeasuredSound& sound) {
    return sound.file.isFloat ? std::max(1.0, sound.peaks.plain) : 1;
}

/// Whether turning down only one of them would be heard. Studios that leave music beyond full scale
/// have set its songs to each other, so these also keep their balance where silence lies between
/// them.
inline bool areTurnedDownAlike(const MeasuredSound& sound, const MeasuredSound& next) {
    const bool areFromStudio = sound.file.isFloat && next.file.isFloat;
    return areFromStudio ? mayBelongTogether(sound, next) : isOneRecording(sound, next);
}

/// What each is multiplied by, so that what is beyond full scale is turned down by as much as it
/// needs, and what belongs to it by the same.
inline std::vector<double> gainsWithinFullScale(std::span<const MeasuredSound> sounds) {
    std::vector<double> gains;
    double excess = 1;
    for (std::size_t next = 1; next <= sounds.size(); ++next) {
        excess = std::max(excess, excessOf(sounds[next - 1]));
        if (next < sounds.size() && areTurnedDownAlike(sounds[next - 1], sounds[next])) continue;
        gains.resize(next, 1 / std::exchange(excess, 1));
    }
    return gains;
}

}  // namespace tovan::recorder
