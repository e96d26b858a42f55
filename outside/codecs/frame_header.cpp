/*
 * Takes apart the few bytes that begin a frame of MPEG audio, ADTS or AC-3, the information header
 * in the first frame of an MP3 file, and the marks of tags around the sound. The three frame
 * parsers answer with the same FrameHeader, whose size leads to the next frame and whose form can
 * be compared between frames. A size of 0 means that no frame begins there. Nothing here reads a
 * file or keeps state: callers hand over the bytes.
 */
#include "outside/codecs/frame_header.h"

extern "C" {
#include <libavcodec/ac3_parser.h>
#include <libavutil/intreadwrite.h>
}

#include <algorithm>
#include <string_view>
#include <utility>

namespace tovan::codecs {
namespace {

// Bytes shorter than the mark don't match, so callers may pass what is left at the end of a file.
bool beginsWith(std::span<const std::uint8_t> bytes, std::string_view mark) {
    return bytes.size() >= mark.size() && std::equal(mark.begin(), mark.end(), bytes.begin());
}

// An APE tag's header and footer are equally long.
constexpr std::int64_t kApeMark = 32;

// Asks for all 24 bytes, because the size at byte 12 and the flags at byte 20 are read after this
// check.
bool isApeMark(std::span<const std::uint8_t> bytes) {
    return std::ssize(bytes) >= kTagMark && beginsWith(bytes, "APETAGEX");
}

/// Else it is the footer, which counts itself and what lies before it.
bool isApeHeader(std::span<const std::uint8_t> bytes) {
    return AV_RL32(&bytes[20]) >> 29 & 1;
}

/// Encoders that tell how much silence they have put around the music.
constexpr std::string_view kTellSilence[] = {"LAME", "Lavf", "Lavc"};

}  // namespace

// Sizes follow from the bit rate. FF FB 90 00 is MPEG-1 layer 3 at 128 kbit/s and 44,100 Hz: 1152
// / 8 * 128,000 / 44,100 gives 417 bytes, or 418 with padding.
FrameHeader mpegHeader(FrameBytes bytes) {
    static constexpr int kKilobits[][15] = {
        {0, 32, 64, 96, 128, 160, 192, 224, 256, 288, 320, 352, 384, 416, 448},
        {0, 32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384},
        {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320},
        {0, 32, 48, 56, 64, 80, 96, 112, 128, 144, 160, 176, 192, 224, 256},
        {0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160}};
    constexpr int kRates[] = {44100, 48000, 32000};
    constexpr std::uint32_t kSync = 0xFFE00000;
    // The bit rate is left out, since it may change from frame to frame within one stream.
    constexpr std::uint32_t kVersionLayerAndRate = 0x001E0C00;

    const std::uint32_t header = AV_RB32(bytes.data());
    const int version = header >> 19 & 3;
    const int layer = 4 - static_cast<int>(header >> 17 & 3);
    const int bitRate = header >> 12 & 15;
    const int rateIndex = header >> 10 & 3;
    // Refuses reserved values, and also bit rate 0, the free format, whose frame size can't be
    // calculated from the header.
    if ((header & kSync) != kSync || version == 1 || layer == 4 || bitRate == 0 || bitRate == 15 ||
        rateIndex == 3)
        return {};
    const bool isMpeg1 = version == 3;
    // MPEG-2 has half the rates of MPEG-1, and MPEG-2.5 a quarter: 44,100 becomes 22,050 or
    // 11,025.
    const int rate = kRates[rateIndex] >> (isMpeg1 ? 0 : version == 2 ? 1 : 2);
    // MPEG-1 has a row for each layer; the later versions have one for layer 1 and one that layers
    // 2 and 3 share.
    const int bits = 1000 * kKilobits[isMpeg1 ? layer - 1 : layer == 1 ? 3 : 4][bitRate];
    const int samples = layer == 1 ? 384 : layer == 3 && !isMpeg1 ? 576 : 1152;
    // Layer 1 counts in slots of four bytes, so the division must round down to whole slots before
    // padding is added and the result multiplied.
    const int slot = layer == 1 ? 4 : 1;
    const int padding = header >> 9 & 1;
    return {(samples / 8 / slot * bits / rate + padding) * slot, samples, rate,
            header & kVersionLayerAndRate};
}

FrameHeader adtsHeader(FrameBytes bytes) {
    constexpr int kRates[] = {96000, 88200, 64000, 48000, 44100, 32000, 24000,
                              22050, 16000, 12000, 11025, 8000,  7350};
    // The layer bits must be 0 in ADTS, which tells it from MPEG audio with a similar sync word.
    // The bits for the version and the checksum may be either.
    constexpr std::uint32_t kSyncAndLayer = 0xFFF60000;
    constexpr std::uint32_t kSync = 0xFFF00000;
    constexpr std::uint32_t kProfileRateAndChannels = 0xFDC0;

    const std::uint32_t header = AV_RB32(bytes.data());
    const std::size_t rate = header >> 10 & 15;
    // The 13 bits of the size spread over three bytes: two bits in byte 3, eight in byte 4 and
    // three in byte 5.
    const int size = AV_RB24(&bytes[3]) >> 5 & 0x1FFF;
    if ((header & kSyncAndLayer) != kSync || rate >= std::size(kRates) || size <= std::ssize(bytes))
        return {};
    // The last two bits of the header hold the number of AAC blocks less one, each of 1024
    // samples.
    return {size, 1024 * ((bytes[6] & 3) + 1), kRates[rate], header & kProfileRateAndChannels};
}

FrameHeader ac3Header(FrameBytes bytes) {
    constexpr int kRates[] = {48000, 44100, 32000};
    constexpr int kSamples = 1536;
    constexpr int kFullRate = 8;

    std::uint8_t version = 0;
    std::uint16_t size = 0;
    const std::size_t rate = bytes[4] >> 6;
    // The rate is checked before it serves as an index. Versions above 10 belong to E-AC-3, which
    // has another header.
    if (AV_RB16(bytes.data()) != 0x0B77 || rate >= std::size(kRates) ||
        av_ac3_parse_header(bytes.data(), bytes.size(), &version, &size) < 0 ||
        version > kFullRate + 2)
        return {};
    // Version 9 halves the rate and version 10 quarters it: 48,000 becomes 24,000 or 12,000.
    return {size, kSamples, kRates[rate] >> std::max(version - kFullRate, 0),
            static_cast<std::uint32_t>(rate << 8 | version)};
}

std::optional<XingHeader> xingHeaderIn(std::span<const std::uint8_t> bytes) {
    constexpr std::size_t kFurthest = 36;
    constexpr int kDecoderDelay = 529;
    // This one check covers all reads below. With the mark at 36 and all fields present, `next`
    // ends at 36 + 8 + 112 = 156, and the silence takes bytes 177 to 179.
    if (bytes.size() < XingHeader::kBytes) return std::nullopt;
    if (beginsWith(bytes.subspan(kFurthest), "VBRI"))
        return XingHeader{.frames = AV_RB32(&bytes[kFurthest + 14]),
                          .bytes = AV_RB32(&bytes[kFurthest + 10])};
    // Behind the side information, whose length depends on version and channels.
    const auto isMark = [&](std::size_t at) {
        return beginsWith(bytes.subspan(at), "Xing") || beginsWith(bytes.subspan(at), "Info");
    };
    constexpr std::size_t kPlaces[] = {kFurthest, 21, 13};
    const auto* const place = std::ranges::find_if(kPlaces, isMark);
    if (place == std::end(kPlaces)) return std::nullopt;

    XingHeader header;
    const std::uint8_t* next = &bytes[*place + 8];
    // The flags are a big-endian number of four bytes behind the mark, and those in use are in its
    // last byte.
    const int fields = next[-1];
    // Fields that are absent take no room, so the calls must follow the order in the file. The one
    // for 8 only steps over its field.
    const auto number = [&](int field) {
        return fields & field ? AV_RB32(std::exchange(next, next + 4)) : 0;
    };
    header.frames = number(1);
    header.bytes = number(2);
    if (fields & 4) next += 100;
    number(8);
    const std::span encoder(next, 9);
    if (std::ranges::any_of(kTellSilence, [&](auto name) { return beginsWith(encoder, name); })) {
        // Twelve bits for each side. An encoder delay of 576 gives 576 + 529 = 1105 samples in
        // front, and a padding of 1000 leaves 1000 - 529 = 471 behind.
        const std::uint32_t silence = AV_RB24(next + 21);
        header.silenceInFront = (silence >> 12) + kDecoderDelay;
        header.silenceBehind = std::max(static_cast<int>(silence & 0xFFF) - kDecoderDelay, 0);
    }
    return header;
}

std::int64_t sizeOfTag(std::span<const std::uint8_t> bytes) {
    constexpr std::int64_t kId3v2Header = 10;
    constexpr int kHasFooter = 0x10;
    // Must come before the test for "TAG", which would match here too.
    if (beginsWith(bytes, "TAG+")) return 227;
    if (beginsWith(bytes, "TAG")) return 128;
    // The size in an APE tag counts the items and the footer but not the header. From a footer on,
    // only its own 32 bytes follow; sizeBeforeMark() tells the rest.
    if (isApeMark(bytes)) return kApeMark + (isApeHeader(bytes) ? AV_RL32(&bytes[12]) : 0);
    if (bytes.size() < kId3v2Header || !beginsWith(bytes, "ID3") || bytes[3] == 0xFF) return 0;
    std::int64_t size = 0;
    // Each byte gives seven bits: 00 00 02 01 means 2 * 128 + 1 = 257, which makes 267 bytes with
    // the header.
    for (const int byte : bytes.subspan(6, 4)) size = size << 7 | (byte & 0x7F);
    return kId3v2Header + size + (bytes[5] & kHasFooter ? kId3v2Header : 0);
}

std::int64_t sizeBeforeMark(std::span<const std::uint8_t> bytes) {
    return isApeMark(bytes) && !isApeHeader(bytes) ? AV_RL32(&bytes[12]) - kApeMark : 0;
}

}  // namespace tovan::codecs
