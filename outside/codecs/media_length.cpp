#include "outside/codecs/media_length.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "outside/codecs/edit_list.h"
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

/// No coded sound is longer than the samples that it gives. Where no frame begins, FFmpeg adds all
/// bytes to the packet before.
std::int64_t bytesBehindSound(const AVStream& stream, const AVPacket& packet) {
    const AVCodecParameters& sound = *stream.codecpar;
    const int bytes = av_get_bytes_per_sample(static_cast<AVSampleFormat>(sound.format));
    const std::int64_t longest = samplesIn(stream, packet) * sound.ch_layout.nb_channels * bytes;
    return longest > 0 ? packet.size - longest : 0;
}

StoredLength countSamples(const MediaInput& of) {
    MediaInput input = of.reopened();
    const AVStream& stream = input.stream();
    const Packet packet(made(av_packet_alloc()));
    // Only lossless frames all tell how long they are.
    const bool isExact = stream.codecpar->codec_id == AV_CODEC_ID_FLAC;
    StoredLength length{.tolerance = stream.codecpar->sample_rate / (isExact ? 100 : 2)};
    std::int64_t bytes = 0;
    std::int64_t bytesBehind = 0;
    std::optional<std::int64_t> due;
    while (input.read(*packet)) {
        const std::int64_t time = packet->pts == AV_NOPTS_VALUE ? due.value_or(0) : packet->pts;
        const std::int64_t missing = time - due.value_or(time);
        if (missing > packet->duration / 2) length.samples += samplesIn(stream, missing);
        due = time + packet->duration;
        length.samples += samplesIn(stream, *packet) - samplesToSkip(*packet);
        bytes += packet->size;
        bytesBehind = bytesBehindSound(stream, *packet);
    }
    length.samples = std::max<std::int64_t>(length.samples, 0);
    if (areLostSound(bytesBehind)) {
        // No inexact count excuses that.
        length.samples += av_rescale(length.samples, bytesBehind, bytes - bytesBehind);
        length.tolerance = 0;
    }
    return length;
}

StoredLength lengthOfBareFrames(BareFrames& frames, std::int64_t second, bool quick) {
    const auto told = quick ? frames.toldLength() : std::nullopt;
    const std::int64_t length = told ? *told : frames.length();
    return {av_rescale(length, second, kTicksPerSecond),
            av_rescale(frames.tolerance(), second, kTicksPerSecond)};
}

/// Some of these files tell in a tag how long the music is, behind the silence in front and without
/// that at the end.
StoredLength lengthOfMp4(const MediaInput& input, std::int64_t told) {
    const std::int64_t second = input.stream().codecpar->sample_rate;
    // Many files end with a broken one, and nobody misses anything.
    const std::int64_t packet = second / 20;
    const std::string tag = toUtf8(input.tag(kMusicTag));
    if (tag.empty()) return {told, packet};
    const std::int64_t silence = told - musicToldBy(tag);
    if (silence >= 0 && silence < second / 2) return {told - silence, packet};
    return {told, second / 2};
}

}  // namespace

StoredLength lengthOf(const MediaInput& input, bool quick) {
    const AVStream& stream = input.stream();
    const std::int64_t second = stream.codecpar->sample_rate;
    if (input.bareFrames()) return lengthOfBareFrames(*input.bareFrames(), second, quick);
    if (stream.duration == AV_NOPTS_VALUE || input.isDurationGuessed()) return countSamples(input);
    const std::string_view format = input.format();
    const std::int64_t told = samplesIn(stream, stream.duration);
    if (stream.codecpar->codec_id == AV_CODEC_ID_OPUS && format == "ogg") {
        return {told - stream.codecpar->initial_padding, second / 100};
    }
    if (format.starts_with("mov")) return lengthOfMp4(input, told);
    return {told, format == "asf" ? second / 2 : second / 100};
}

}  // namespace tovan::codecs
