#include "engine/tasks/track_levels.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <numeric>

namespace tovan::engine {
namespace {

using recorder::AudioMoment;
using recorder::AudioPeaks;
using recorder::MeasuredSound;
using recorder::TrackVolume;

double meanAbove(double least, std::span<const double> powers) {
    double sum = 0;
    int count = 0;
    for (const double power : powers) {
        if (power <= least) continue;
        sum += power;
        ++count;
    }
    return count ? sum / count : 0;
}

/// The power of each tenth of a second.
std::vector<double> powersOf(std::span<const AudioMoment> moments) {
    std::vector<double> powers;
    while (!moments.empty()) {
        const auto tenth = moments.first(std::min(recorder::kTenthOfSecond, moments.size()));
        powers.push_back(recorder::powerOf(tenth));
        moments = moments.subspan(tenth.size());
    }
    return powers;
}

/// The integrated loudness of ITU-R BS.1770-4, with 1 for 0 LUFS; 0 for silence.
double loudnessOf(std::span<const AudioMoment> moments) {
    if (moments.empty()) return 0;
    std::vector<double> powers = powersOf(moments);
    // A knock on the microphone says nothing of how loud somebody speaks: what few of them have
    // beyond all others does not count.
    std::vector<double> sorted = powers;
    const auto knocks = sorted.begin() + std::ssize(sorted) / 50;
    std::ranges::nth_element(sorted, knocks, std::greater());
    for (double& power : powers) power = std::min(power, *knocks);

    const std::size_t length = std::min<std::size_t>(4, powers.size());
    std::vector<double> blocks;
    for (auto first = powers.begin(); first + length <= powers.end(); ++first)
        blocks.push_back(std::accumulate(first, first + length, 0.0) / length);
    const double all = meanAbove(recorder::kSilentPower, blocks);
    return std::sqrt(meanAbove(std::max(recorder::kSilentPower, all / 10), blocks));
}

/// What was recorded in one go, and keeps one volume, whatever it is cut into.
struct Take {
    std::span<const MeasuredSound> tracks;
    double loudness = 0;
    double peak = 0;
    /// Of each moment; these run through all tracks.
    std::vector<float> peaks;

    /// The noise of a silent track must stay unheard.
    bool isMusic() const { return loudness > 0.001 && peak > 0.003; }
};

Take takeOf(std::span<const MeasuredSound> tracks, bool preEmphasis) {
    const auto peakOf = [&](const auto& sound) {
        return preEmphasis ? std::max(sound.plain, sound.emphasized) : sound.plain;
    };
    Take take{tracks};
    std::vector<AudioMoment> moments;
    std::uint64_t begin = 0;
    for (const MeasuredSound& track : tracks) {
        take.peak = std::max(take.peak, peakOf(track.peaks));
        std::ranges::copy(track.peaks.moments, std::back_inserter(moments));
        take.peaks.resize((begin + track.peaks.samples) / AudioMoment::kSamples + 2);
        for (std::uint64_t at = begin; const AudioMoment& moment : track.peaks.moments) {
            // Behind a cut, each lies in two of the take.
            for (const std::uint64_t edge : {at, at + AudioMoment::kSamples - 1}) {
                float& peak = take.peaks[edge / AudioMoment::kSamples];
                peak = std::max(peak, peakOf(moment));
            }
            at += AudioMoment::kSamples;
        }
        begin += track.peaks.samples;
    }
    take.loudness = loudnessOf(moments);
    return take;
}

std::vector<Take> takesOf(std::span<const MeasuredSound> tracks, bool preEmphasis) {
    std::vector<Take> takes;
    while (!tracks.empty()) {
        std::size_t count = 1;
        while (count < tracks.size() && isOneRecording(tracks[count - 1], tracks[count])) ++count;
        takes.push_back(takeOf(tracks.first(count), preEmphasis));
        tracks = tracks.subspan(count);
    }
    return takes;
}

/// That of the common level.
double commonLoudness(std::span<const Take> takes, double ceiling) {
    // -16 LUFS, as the AES advises for songs that follow each other.
    constexpr double kUsual = 0.158;
    double liveliest = std::numeric_limits<double>::infinity();
    for (const Take& take : takes)
        if (take.isMusic()) liveliest = std::min(liveliest, take.loudness / take.peak);
    return ceiling * std::max(liveliest, kUsual);
}

/// Morphological closing (`max` before `min`) fills all gaps between the levels that are shorter
/// than `length`, and opening (`min` before `max`) drops such peaks.
void dropShort(std::vector<float>& levels, std::ptrdiff_t length, auto before, auto after) {
    using std::ranges::subrange;
    const auto begin = levels.begin();
    const auto end = levels.end();
    for (auto at = begin; at != end; ++at)
        *at = before(subrange(at, at + std::min(length, end - at)));
    for (auto at = end; at != begin; --at)
        at[-1] = after(subrange(at - std::min(length, at - begin), at));
}

/// What keeps each moment below `most`.
std::vector<float> dipsFor(std::span<const float> peaks, double most) {
    std::vector<float> dips(peaks.size() + 1, 1);
    for (std::size_t i = 0; i < peaks.size(); ++i) {
        const float dip = static_cast<float>(most) / peaks[i];
        dips[i] = std::min(dips[i], dip);
        dips[i + 1] = std::min(dips[i + 1], dip);
    }
    return dips;
}

/// Keeps a take below `most`. What stays loud is turned down slowly, so that nobody hears it, and a
/// crackle by itself, without the music beside it.
std::vector<float> dipsOf(const Take& take, double most) {
    // Between two waves of the deepest bass it is as loud.
    constexpr int kWave = AudioMoment::kPerSecond * 25 / 1000;
    // Longer than two crackles with such a gap between them.
    constexpr int kLasting = kWave + 4;
    // By 13 dB in a tenth of a second.
    constexpr float kSlowly = 1.05F;
    if (take.peak <= most) return {};
    std::vector<float> peaks = take.peaks;
    // A click beyond the music is cut, as by every player.
    for (float& peak : peaks) peak = std::min(peak, static_cast<float>(take.peak));
    dropShort(peaks, kWave, std::ranges::max, std::ranges::min);
    const std::vector<float> shortDips = dipsFor(peaks, most);

    dropShort(peaks, kLasting, std::ranges::min, std::ranges::max);
    std::vector<float> dips = dipsFor(peaks, most);
    for (std::size_t i = 1; i < dips.size(); ++i)
        dips[i] = std::min(dips[i], dips[i - 1] * kSlowly);
    for (std::size_t i = dips.size() - 1; i > 0; --i)
        dips[i - 1] = std::min(dips[i - 1], dips[i] * kSlowly);
    std::ranges::transform(dips, shortDips, dips.begin(), std::ranges::min);
    return dips;
}

/// `begin` is where it does in the take, in samples.
TrackVolume volumeOf(const MeasuredSound& track, std::uint64_t begin, double gain,
                     std::span<const float> dips) {
    constexpr std::uint64_t kMoment = AudioMoment::kSamples;
    if (dips.empty()) return {gain};
    const std::size_t first = begin / kMoment;
    const std::size_t end = (begin + track.peaks.samples + kMoment - 1) / kMoment;
    const std::span own = dips.subspan(first, end - first + 1);
    return {gain, {own.begin(), own.end()}, begin % kMoment};
}

std::vector<TrackLevel> atOneLevel(std::span<const Take> takes, double ceiling) {
    // Quiet music takes no more than 24 dB.
    constexpr double kMostGain = 16;
    const double loudness = commonLoudness(takes, ceiling);
    std::vector<TrackLevel> levels;
    for (const Take& take : takes) {
        const double wanted = take.loudness > 0 ? loudness / take.loudness : 1;
        const double gain = take.isMusic() ? std::min(wanted, kMostGain) : 1;
        const std::vector<float> dips = dipsOf(take, ceiling / gain);
        std::uint64_t begin = 0;
        for (const MeasuredSound& track : take.tracks) {
            levels.push_back({volumeOf(track, begin, gain, dips), wanted > kMostGain});
            begin += track.peaks.samples;
        }
    }
    return levels;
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

/// Only what is beyond full scale is turned down.
std::vector<TrackLevel> asRecorded(std::span<const MeasuredSound> tracks, bool preEmphasis) {
    // One decibel.
    constexpr double kHeard = 0.89;
    const std::vector<double> gains = recorder::gainsWithinFullScale(tracks);
    const double room = preEmphasis ? roomForHighs(tracks, gains) : 1;
    std::vector<TrackLevel> levels;
    for (const double gain : gains) {
        const bool isTurnedDown = gain < kHeard && 1 / gain <= recorder::kLoudestMusic;
        levels.push_back({.volume = {gain * room}, .isTurnedDown = isTurnedDown});
    }
    return levels;
}

}  // namespace

std::vector<TrackLevel> TrackLevels::of(std::span<const MeasuredSound> tracks) const {
    return common ? atOneLevel(takesOf(tracks, preEmphasis), *common)
                  : asRecorded(tracks, preEmphasis);
}

}  // namespace tovan::engine
