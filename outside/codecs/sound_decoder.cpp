#include "outside/codecs/sound_decoder.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"

namespace tovan::codecs {
namespace {

constexpr CodecResult kDamaged = fileFailure(ERROR_INVALID_DATA);

std::uint64_t asDecoded(std::int64_t samples, int rate) {
    return static_cast<std::uint64_t>(
        av_rescale_rnd(samples, kSamplesPerSecond, rate, AV_ROUND_UP));
}

Coder openDecoder(const AVStream& stream) {
    const AVCodecID id = stream.codecpar->codec_id;
    const AVCodec* codec = avcodec_find_decoder(id);
    if (!codec) throw fileFailure(ERROR_NOT_SUPPORTED);
    Coder decoder(made(avcodec_alloc_context3(codec)));
    checkMedia(avcodec_parameters_to_context(decoder.get(), stream.codecpar));
    decoder->pkt_timebase = stream.time_base;
    // In other formats checksums are missing or wrong often enough.
    if (id == AV_CODEC_ID_FLAC || id == AV_CODEC_ID_AC3) {
        decoder->err_recognition = AV_EF_CRCCHECK | AV_EF_EXPLODE;
    }
    checkMedia(avcodec_open2(decoder.get(), codec, nullptr));
    return decoder;
}

/// ADPCM with a header in each block. Its files are searched by bytes per second, which the header
/// tells too roughly.
bool isCodedInBlocks(AVCodecID codec) {
    return av_get_bits_per_sample(codec) != 0 && av_get_exact_bits_per_sample(codec) == 0;
}

SoundForm formOf(const AVFrame& frame) {
    SoundForm form{static_cast<AVSampleFormat>(frame.format), frame.sample_rate, frame.ch_layout};
    if (form.speakers.order != AV_CHANNEL_ORDER_NATIVE) {
        av_channel_layout_default(&form.speakers, frame.ch_layout.nb_channels);
    }
    return form;
}

}  // namespace

SoundDecoder::SoundDecoder(std::u16string_view path)
    : input_(path),
      decoder_(openDecoder(input_.stream())),
      packet_(made(av_packet_alloc())),
      frame_(made(av_frame_alloc())) {}

SoundDecoder::SoundDecoder(std::u16string_view path, bool quick) : SoundDecoder(path) {
    const AVCodecParameters& stored = *input_.stream().codecpar;
    const StoredLength length = lengthOf(input_, quick);
    // Chained sounds have time stamps or a sampling rate of their own.
    seeksByDecoding_ =
        input_.chain() != OggChain::none || length.changesRate || isCodedInBlocks(stored.codec_id);
    properties_.samples = length.changesRate ? SoundDecoder(path).countSamples()
                                             : asDecoded(length.samples, stored.sample_rate);
    properties_.sampleRate = static_cast<DWORD>(stored.sample_rate);
    properties_.channels = static_cast<DWORD>(stored.ch_layout.nb_channels);
    properties_.coding = fromUtf8(avcodec_get_name(stored.codec_id));
    tolerance_ = asDecoded(length.tolerance, stored.sample_rate);
}

std::uint64_t SoundDecoder::countSamples() {
    std::uint64_t samples = 0;
    while (decode()) samples += ready_.size();
    return samples;
}

std::size_t SoundDecoder::read(std::span<StereoSample> into) {
    const std::uint64_t left = properties_.samples - delivered_;
    into = into.first(std::min<std::uint64_t>(into.size(), left));
    std::size_t count = 0;
    while (count < into.size() && (taken_ < ready_.size() || decode())) {
        const std::size_t next = std::min(into.size() - count, ready_.size() - taken_);
        std::copy_n(ready_.begin() + taken_, next, into.begin() + count);
        taken_ += next;
        count += next;
    }
    const bool isMissing = count < into.size() && left - count > tolerance_;
    if (isMissing || (!into.empty() && into.size() == left && holdsMore())) throw kDamaged;
    std::ranges::fill(into.subspan(count), StereoSample());
    delivered_ += into.size();
    return into.size();
}

std::int64_t SoundDecoder::startTime() const {
    const std::int64_t start = input_.stream().start_time;
    return start == AV_NOPTS_VALUE ? 0 : start;
}

void SoundDecoder::seek(std::uint64_t sample) {
    // Lossy decoders need the packets before to get going.
    constexpr std::int64_t kPreRoll = kSamplesPerSecond / 2;
    constexpr AVRational kSample{1, kSamplesPerSecond};
    const AVRational timeBase = input_.stream().time_base;
    const std::uint64_t before = std::exchange(delivered_, std::min(sample, properties_.samples));
    if (delivered_ == properties_.samples) return;
    if (seeksByDecoding_) return skip(taken_ + delivered_ - before);
    const auto wanted = static_cast<std::int64_t>(delivered_);
    input_.seek(wanted > kPreRoll ? startTime() + av_rescale_q(wanted - kPreRoll, kSample, timeBase)
                                  : 0);
    avcodec_flush_buffers(decoder_.get());
    converter_ = nullptr;
    reachedEnd_ = false;
    // Time stamps are not exact in every format, so the end may come a little early.
    tolerance_ = std::max<std::uint64_t>(tolerance_, kPreRoll);

    if (!decode() || readyTime_ == AV_NOPTS_VALUE) return;
    const std::int64_t reached = av_rescale_q(readyTime_ - startTime(), timeBase, kSample);
    skip(static_cast<std::uint64_t>(std::max<std::int64_t>(wanted - reached, 0)));
}

void SoundDecoder::skip(std::uint64_t samples) {
    while (samples >= ready_.size()) {
        samples -= ready_.size();
        if (!decode()) return;
    }
    taken_ = samples;
}

bool SoundDecoder::holdsMore() {
    constexpr std::size_t kSilence = kSamplesPerSecond / 2;
    std::size_t more = ready_.size() - taken_;
    while (more < kSilence && decode()) more += ready_.size();
    return more >= kSilence;
}

bool SoundDecoder::decode() {
    ready_.clear();
    taken_ = 0;
    while (ready_.empty()) {
        const int result = avcodec_receive_frame(decoder_.get(), frame_.get());
        if (result == AVERROR_EOF) {
            if (!converter_) return false;
            convert(nullptr, 0);
            converter_ = nullptr;
        } else if (result == AVERROR(EAGAIN)) {
            sendPacket();
        } else if (result < 0) {
            packetFailed(result);
        } else {
            readyTime_ = frame_->best_effort_timestamp;
            const std::int64_t told = input_.stream().duration;
            reachedEnd_ =
                told > 0 && readyTime_ != AV_NOPTS_VALUE && readyTime_ + frame_->nb_samples >= told;
            convert(*frame_);
        }
    }
    return true;
}

void SoundDecoder::sendPacket() {
    const bool more = input_.read(*packet_);
    const int result = avcodec_send_packet(decoder_.get(), more ? packet_.get() : nullptr);
    if (result < 0) packetFailed(result);
}

/// In MP3 files tags of all kinds stand around the music, or within joined files, and look like
/// broken packets. What is really missing shows in the end. A FLAC file may end with an ID3v1 tag.
void SoundDecoder::packetFailed(int result) {
    const AVCodecID codec = decoder_->codec_id;
    const bool mayBeTag = codec == AV_CODEC_ID_MP3 || (codec == AV_CODEC_ID_FLAC && reachedEnd_);
    if (!mayBeTag || result != AVERROR_INVALIDDATA) checkMedia(result);
}

void SoundDecoder::convert(const AVFrame& frame) {
    if (frame.decode_error_flags != 0) throw kDamaged;
    const SoundForm form = formOf(frame);
    if (!converter_ || form != form_) {
        if (converter_) convert(nullptr, 0);
        converter_ = openConverter(form, cdForm());
        form_ = form;
    }
    convert(frame.extended_data, frame.nb_samples);
}

/// Without data, what the converter still holds back.
void SoundDecoder::convert(const std::uint8_t* const* data, int count) {
    const std::size_t before = ready_.size();
    const int room = checkMedia(swr_get_out_samples(converter_.get(), count));
    ready_.resize(before + room);
    auto* into = reinterpret_cast<std::uint8_t*>(ready_.data() + before);
    const int made = checkMedia(
        swr_convert(converter_.get(), &into, room, const_cast<const std::uint8_t**>(data), count));
    ready_.resize(before + made);
}

}  // namespace tovan::codecs
