#pragma once

#include "outside/codecs/media.h"

namespace tovan::codecs {

/// Whether a file that was just opened is only the beginning of one, as after a broken download.
/// For the formats whose readers take that for a shorter file.
bool isEndMissing(const AVFormatContext& demuxer, const MediaFile& file);

enum class OggChain { none, ofOneKind, ofSeveral };
/// Whether it is an Ogg file of several streams, one behind the other (RFC 3533's chaining), whose
/// header tells the length of one; and whether all of them are coded alike, also in their rate.
/// Throws when a page of such a file is damaged, which no length would show.
OggChain oggChainOf(const AVFormatContext& demuxer, const MediaFile& file);

/// RIFX, the WAV of big-endian machines.
bool isBigEndianWave(const AVFormatContext& demuxer, const MediaFile& file);

}  // namespace tovan::codecs
