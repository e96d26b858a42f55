#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "codec/audio.h"
#include "outside/recorder/cd_time.h"

/// Where the tracks of an audio CD begin and end: the same for those who record it and for those
/// who count its time.
namespace tovan::recorder {

/// What is to become a track.
struct TrackSound {
    std::uint64_t samples = 0;
    /// No pause lies between this and the track before.
    bool goesOn = false;
};

/// What a track has behind its pause.
struct TrackExtent {
    /// In blocks.
    std::uint32_t length = 0;
    /// The beginning of the next sound, in samples, which lies before that one's mark.
    std::uint64_t ofNext = 0;
    /// With which the track is filled up behind that, in samples.
    std::uint64_t silence = 0;
};

/// Whether the first of these sounds can do without its beginning, since all that get too short by
/// that are filled up from the next in their turn. Each track begins with its own sound, so whoever
/// chooses it hears what they chose.
inline bool canSpare(std::span<const TrackSound> sounds, std::uint64_t samples) {
    constexpr std::uint64_t kShortest = std::uint64_t{kShortestCdTrack} * kSamplesPerCdFrame;
    for (const TrackSound& sound : sounds) {
        if (!sound.goesOn || sound.samples <= samples) return false;
        const std::uint64_t left = sound.samples - samples;
        if (left >= kShortest) return true;
        samples = kShortest - left;
    }
    return false;
}

/// A track is made of whole blocks, and not shorter than four seconds. Where the next goes on from
/// it, silence would be heard as a hole, so the next one's mark moves instead.
inline std::vector<TrackExtent> extentsOf(std::span<const TrackSound> sounds) {
    std::vector<TrackExtent> extents;
    std::uint64_t taken = 0;
    while (!sounds.empty()) {
        const std::uint64_t samples = sounds.front().samples - taken;
        const std::uint64_t blocks = std::max<std::uint64_t>(
            (samples + kSamplesPerCdFrame - 1) / kSamplesPerCdFrame, kShortestCdTrack);
        const std::uint64_t room = blocks * kSamplesPerCdFrame - samples;
        sounds = sounds.subspan(1);
        // Even a part of a block that is silent is heard as a click.
        const bool goesOn = !sounds.empty() && sounds.front().goesOn &&
                            (room < kSamplesPerCdFrame || canSpare(sounds, room));
        taken = goesOn ? std::min(room, sounds.front().samples) : 0;
        extents.push_back({static_cast<std::uint32_t>(blocks), taken, room - taken});
    }
    return extents;
}

}  // namespace tovan::recorder
