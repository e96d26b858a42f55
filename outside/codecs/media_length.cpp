#include "outside/codecs/media_length.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <optional>

#include "platform/base/text.h"

namespace tovan::codecs {
namespace {

std::int64_t samplesIn(const AVStream& stream, std::int64_t duration) {
    return av_rescale_q(duration, stream.time_base, {1, stream.codecpar->sample_rate});
}

std::int64_t samplesIn(const AVStream& stream, const AVPacket& packet) {
    // The time base of some formats is too coarse for single samples.
    const bool exact = stream.time_base.den % stream.codecpar->sample_rate == 0;
    const int whole = exact ? 0 : av_get_audio_frame_duration2(stream.codecpar, packet.size);
    return whole ? whole : samplesIn(stream, packet.duration);
}

/// What is to be left out at both ends of a packet's sound.
std::int64_t samplesToSkip(const AVPacket& packet) {
    std::size_t size = 0;
    const std::uint8_t* data = av_packet_get_side_data(&packet, AV_PKT_DATA_SKIP_SAMPLES, &size);
    std::uint32_t skipped[2] = {};
    if (data && size >= sizeof skipped) std::memcpy(skipped, data, sizeof skipped);
    return std::int64_t{skipped[0]} + skipped[1];
}

std::int64_t countSamples(const MediaInput& of) {
    MediaInput input(of.path());
    const Packet packet(made(av_packet_alloc()));
    std::int64_t samples = 0;
    while (input.read(*packet)) {
        samples += samplesIn(input.stream(), *packet) - samplesToSkip(*packet);
    }
    return std::max<std::int64_t>(samples, 0);
}

/// In MP3 files the header counts the silence too, and when files were joined it tells of the
/// first. It is right about a file whose end is missing.
std::int64_t musicInMp3(const MediaInput& input, std::int64_t told, bool quick) {
    const std::int64_t found = quick ? told : countSamples(input);
    return found < told - input.stream().codecpar->sample_rate / 10 ? told : found;
}

/// MPEG-4 files say in milliseconds which part of the sound to play, so the end of the sound itself
/// may come first.
std::int64_t musicInMp4(const MediaInput& input, std::int64_t told) {
    const MediaInput whole(input.path(), {"ignore_editlist", "1"});
    // The silence in front has times below 0.
    const AVIndexEntry* first = avformat_index_get_entry(&input.stream(), 0);
    return std::min(
        told, samplesIn(whole.stream(), whole.stream().duration + (first ? first->timestamp : 0)));
}

/// A tag that many encoders write: the silence in front, that behind, and the length between them.
std::optional<std::int64_t> musicByTag(const MediaInput& input) {
    unsigned long long samples = 0;
    const std::string tag = toUtf8(input.tag("iTunSMPB"));
    const int found = std::sscanf(tag.c_str(), " %*x %*x %*x %llx", &samples);
    return found == 1 ? std::optional<std::int64_t>(samples) : std::nullopt;
}

}  // namespace

StoredLength lengthOf(const MediaInput& input, bool quick) {
    const AVStream& stream = input.stream();
    const std::int64_t second = stream.codecpar->sample_rate;
    if (stream.duration == AV_NOPTS_VALUE || input.isDurationGuessed()) {
        return {countSamples(input), second / 2};
    }
    const std::string_view format = input.format();
    std::int64_t samples = samplesIn(stream, stream.duration);
    if (format == "asf") return {samples, second / 2};
    const bool isMp4 = format.starts_with("mov");
    if (isMp4 || format == "mp3") {
        samples -= samplesIn(stream, std::max<std::int64_t>(stream.start_time, 0));
        if (const auto music = musicByTag(input)) {
            samples = std::min(samples, *music);
        } else {
            samples = isMp4 ? musicInMp4(input, samples) : musicInMp3(input, samples, quick);
        }
    }
    return {samples, second / 100};
}

}  // namespace tovan::codecs
