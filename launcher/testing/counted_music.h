/*
 * Writes stereo music in which each pair of samples carries its own position, and reads that
 * position back from what a speaker has played. The left value holds the low part of the position,
 * the right one the song and the high part. countedSound and stretchesOf share kPlacesOfLeft and
 * kPlacesOfSong, so writing and reading must change together.
 */
#pragma once

#include <ostream>
#include <string>
#include <vector>

#include "platform/testing/memory_speaker.h"
#include "platform/testing/temporary_folder.h"

/// Music whose every sample tells of which song it is, and where in that.
namespace tovan::launcher {

inline constexpr int kSecond = AudioOutput::kRate;
inline constexpr int kPlacesOfLeft = 1 << 15;
inline constexpr int kPlacesOfSong = 256;

/// As it stands on a CD. Songs count from 1.
inline std::string countedSound(int song, int samples) {
    std::vector<std::int16_t> values;
    for (int i = 0; i < samples; ++i) {
        values.push_back(static_cast<std::int16_t>(i % kPlacesOfLeft));
        // Sample 40000 of song 2 becomes left 7232 and right 2 * 256 + 1 = 513. Songs above 127
        // leave the range of 16 bits, and sample 256 * 32768 of a song would read as the start of
        // the next one.
        values.push_back(static_cast<std::int16_t>(song * kPlacesOfSong + i / kPlacesOfLeft));
    }
    return {reinterpret_cast<const char*>(values.data()), values.size() * sizeof(values[0])};
}

inline std::u16string countedWave(const TemporaryFolder& folder, const std::string& name, int song,
                                  int samples) {
    const auto number = [](std::size_t value) {
        return std::string{char(value), char(value >> 8), char(value >> 16), char(value >> 24)};
    };
    const std::string sound = countedSound(song, samples);
    // Two 16-bit fields share one number, low half first: 0x20001 is PCM with 2 channels, 0x100004
    // is 4 bytes per frame and 16 bits per sample.
    const std::string form = "WAVEfmt " + number(16) + number(0x20001) + number(kSecond) +
                             number(4 * kSecond) + number(0x100004) + "data" + number(sound.size());
    return fromHostPath(
        folder.write(name, "RIFF" + number(form.size() + sound.size()) + form + sound).string());
}

/// Samples that follow each other in one song.
struct Stretch {
    int song;
    int from;
    int to;

    friend bool operator==(const Stretch&, const Stretch&) = default;
    friend std::ostream& operator<<(std::ostream& out, const Stretch& it) {
        return out << "song " << it.song << " from " << it.from << " to " << it.to;
    }
};

/// What the speaker has played since it was last asked.
inline std::vector<Stretch> stretchesOf(MemorySpeaker& speaker) {
    const std::vector<std::int16_t> values = speaker.take();
    std::vector<Stretch> all;
    for (std::size_t i = 0; i < values.size(); i += AudioOutput::kChannels) {
        const int song = values[i + 1] / kPlacesOfSong;
        const int place = values[i + 1] % kPlacesOfSong * kPlacesOfLeft + values[i];
        // The end is one past the last sample, so a stretch goes on only if this place equals it.
        // A gap, a repeat or another song opens a new one.
        if (all.empty() || all.back().song != song || all.back().to != place) {
            all.push_back({song, place, place});
        }
        ++all.back().to;
    }
    return all;
}

}  // namespace tovan::launcher
