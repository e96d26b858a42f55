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

/// The integrated loudness of ITU-R BS.1770-4, with 1 for 0 LUFS; 0 for silence.
double loudnessOf(std::span<const AudioMoment> moments) {
    constexpr double kSilence = 1e-7;
    if (moments.empty()) return 0;
    std::vector<float> powers;
    for (const AudioMoment& moment : moments) powers.push_back(moment.power);
    // A knock on the microphone says nothing of how loud somebody speaks: what few moments have
    // beyond all others does not count.
    std::vector<float> sorted = powers;
    const auto knocks = sorted.begin() + std::ssize(sorted) / 50;
    std::ranges::nth_element(sorted, knocks, std::greater());
    for (float& power : powers) power = std::min(power, *knocks);

    const std::size_t length = std::min<std::size_t>(4, powers.size());
    std::vector<double> blocks;
    for (auto first = powers.begin(); first + length <= powers.end(); ++first)
        blocks.push_back(std::accumulate(first, first + length, 0.0) / length);
    const double all = meanAbove(kSilence, blocks);
    return std::sqrt(meanAbove(std::max(kSilence, all / 10), blocks));
}

/// Whether the sound is cut between the two, as in a live album. Songs that only follow each other
/// are silent at one end at least, or come from different albums.
bool leadsInto(const MeasuredSound& sound, const MeasuredSound& next) {
    constexpr float kQuiet = 3e-5F;
    constexpr float kSudden = 10;
    if (!next.goesOn || sound.file.album != next.file.album) return false;
    // The last moment may be too short to tell.
    const auto& ending = sound.peaks.moments;
    const auto& beginning = next.peaks.moments;
    if (ending.size() < 2 || beginning.empty()) return false;
    const float before = ending[ending.size() - 2].power;
    const float after = beginning.front().power;
    return std::min(before, after) > std::max(kQuiet, std::max(before, after) / kSudden);
}

/// What was recorded in one go, and keeps one volume, whatever it is cut into.
struct Take {
    std::span<const MeasuredSound> tracks;
    double loudness = 0;
    double peak = 0;
    /// Of each moment.
    std::vector<double> peaks;

    /// The noise of a silent track must stay unheard.
    bool isMusic() const { return loudness > 0.002; }
};

std::vector<Take> takesOf(std::span<const MeasuredSound> tracks, bool preEmphasis) {
    const auto peakOf = [&](const auto& sound) -> double {
        return preEmphasis ? std::max(sound.plain, sound.emphasized) : sound.plain;
    };
    std::vector<Take> takes;
    while (!tracks.empty()) {
        std::size_t count = 1;
        while (count < tracks.size() && leadsInto(tracks[count - 1], tracks[count])) ++count;
        Take take{tracks.first(count)};
        std::vector<AudioMoment> moments;
        for (const MeasuredSound& track : take.tracks) {
            take.peak = std::max(take.peak, peakOf(track.peaks));
            std::ranges::copy(track.peaks.moments, std::back_inserter(moments));
        }
        take.loudness = loudnessOf(moments);
        std::ranges::transform(moments, std::back_inserter(take.peaks), peakOf);
        takes.push_back(std::move(take));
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

/// Keeps each moment of a take below `most`.
std::vector<float> dipsOf(const Take& take, double most) {
    if (take.peak <= most) return {};
    std::vector<float> dips(take.peaks.size() + 1, 1);
    for (std::size_t i = 0; i < take.peaks.size(); ++i) {
        // A click beyond the music is cut, as by every player.
        const auto dip = static_cast<float>(most / std::min(take.peaks[i], take.peak));
        dips[i] = std::min(dips[i], dip);
        dips[i + 1] = std::min(dips[i + 1], dip);
    }
    return dips;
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
        for (auto dip = dips.begin(); const MeasuredSound& track : take.tracks) {
            TrackLevel& level = levels.emplace_back();
            level.isTooQuiet = wanted > kMostGain;
            level.volume.gain = gain;
            if (dips.empty()) continue;
            const auto end = dip + std::ssize(track.peaks.moments);
            level.volume.dips.assign(dip, end + 1);
            dip = end;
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
    const std::vector<double> gains = recorder::gainsWithinFullScale(tracks);
    const double room = preEmphasis ? roomForHighs(tracks, gains) : 1;
    std::vector<TrackLevel> levels;
    for (const double gain : gains) levels.push_back({.volume = {gain * room}});
    return levels;
}

}  // namespace

std::vector<TrackLevel> TrackLevels::of(std::span<const MeasuredSound> tracks) const {
    return common ? atOneLevel(takesOf(tracks, preEmphasis), *common)
                  : asRecorded(tracks, preEmphasis);
}

}  // namespace tovan::engine
