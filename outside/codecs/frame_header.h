#pragma once

#include <cstdint>
#include <optional>
#include <span>

/// The headers of frames that stand in a file one behind the other, without a container.
namespace tovan::codecs {

/// All sampling rates divide it.
constexpr int kTicksPerSecond = 28'224'000;

struct FrameHeader {
    static constexpr std::size_t kBytes = 7;

    /// Of the whole frame; 0 where there is none.
    int size = 0;
    int samples = 0;
    int rate = 1;
    /// What the frames of one stream have in common.
    std::uint32_t form = 0;

    /// In ticks.
    std::int64_t timeOf(std::int64_t samples) const { return samples * (kTicksPerSecond / rate); }
};
using FrameBytes = std::span<const std::uint8_t, FrameHeader::kBytes>;

/// Of MPEG audio, layer 1 to 3 (ISO 11172-3 and 13818-3).
FrameHeader mpegHeader(FrameBytes bytes);
/// Of AAC in ADTS (ISO 13818-7).
FrameHeader adtsHeader(FrameBytes bytes);
/// Of AC-3 (ATSC A/52).
FrameHeader ac3Header(FrameBytes bytes);

/// What the first frame of an MP3 file may hold in place of sound: the header of Xing, or that of
/// Fraunhofer.
struct XingHeader {
    static constexpr int kBytes = 192;

    /// 0 where it doesn't tell.
    std::int64_t frames = 0;
    std::int64_t bytes = 0;
    /// Around the music, in samples.
    std::int64_t silenceInFront = 0;
    std::int64_t silenceBehind = 0;
};
std::optional<XingHeader> xingHeaderIn(std::span<const std::uint8_t> bytes);

/// How many bytes of a tag tell what it is, and how long.
inline constexpr int kTagMark = 24;
/// From these bytes on, with which a tag may begin: ID3, ID3v2 or APE; 0 where there is none.
std::int64_t sizeOfTag(std::span<const std::uint8_t> bytes);
/// An APE tag may have its mark only at its end: what of it lies before these bytes.
std::int64_t sizeBeforeMark(std::span<const std::uint8_t> bytes);

}  // namespace tovan::codecs
