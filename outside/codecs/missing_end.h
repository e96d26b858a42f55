#pragma once

#include "outside/codecs/media.h"

namespace tovan::codecs {

/// At the end of a file, so many bytes may be the tag of another program, or what the disk's last
/// cluster had left.
constexpr std::int64_t kMostBehindSound = 32 << 10;

/// Whether so many bytes, in which no frame of sound begins, are sound that never arrived: a broken
/// download or copy leaves zeros where it had reserved room.
constexpr bool areLostSound(std::int64_t bytesAtEnd) {
    return bytesAtEnd > kMostBehindSound;
}

/// Whether a file that was just opened is only the beginning of one, as after a broken download.
/// For the formats whose readers take that for a shorter file.
bool isEndMissing(const AVFormatContext& demuxer, const MediaFile& file);

/// RIFX, the WAV of big-endian machines.
bool isBigEndianWave(const AVFormatContext& demuxer, const MediaFile& file);

}  // namespace tovan::codecs
