#include "outside/codecs/sound_decoder.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace tovan::codecs {
namespace {

constexpr CodecResult kDamaged = fileFailure(ERROR_INVALID_DATA);

Coder openDecoder(const AVStream& stream, AVRational timeBase) {
    const AVCodecID id = stream.codecpar->codec_id;
    const AVCodec* codec = avcodec_find_decoder(id);
    if (!codec) throw fileFailure(ERROR_NOT_SUPPORTED);
    Coder decoder(made(avcodec_alloc_context3(codec)));
    checkMedia(avcodec_parameters_to_context(decoder.get(), stream.codecpar));
    decoder->pkt_timebase = timeBase;
    // In other formats checksums are missing or wrong often enough.
    if (id == AV_CODEC_ID_FLAC || id == AV_CODEC_ID_AC3) {
        decoder->err_recognition = AV_EF_CRCCHECK | AV_EF_EXPLODE;
    }
    checkMedia(avcodec_open2(decoder.get(), codec, nullptr));
    return decoder;
}

/// Whether FFmpeg finds another place in the file than it says.
bool isSoughtWrongly(const MediaInput& input) {
    const AVCodecID codec = input.stream().codecpar->codec_id;
    // Of Ogg it knows how long the packets of these last, and takes the end of a page for the end
    // of its first packet elsewhere.
    if (input.format() == "ogg") return codec != AV_CODEC_ID_VORBIS && codec != AV_CODEC_ID_OPUS;
    // ADPCM with a header in each block is searched by bytes per second, which the header tells too
    // roughly.
    return av_get_bits_per_sample(codec) != 0 && av_get_exact_bits_per_sample(codec) == 0;
}

/// The samples of lossy decoders say nothing about their recording.
bool isLossless(const AVCodecContext& decoder) {
    return avcodec_descriptor_get(decoder.codec_id)->props & AV_CODEC_PROP_LOSSLESS;
}

bool holdsFloats(const AVCodecContext& decoder) {
    const AVSampleFormat format = av_get_packed_sample_fmt(decoder.sample_fmt);
    return isLossless(decoder) && (format == AV_SAMPLE_FMT_FLT || format == AV_SAMPLE_FMT_DBL);
}

bool isFinerThanCd(const AVCodecContext& decoder) {
    constexpr int kBytesPerCdSample = 2;
    return isLossless(decoder) && (decoder.sample_rate > kSamplesPerSecond ||
                                   av_get_bytes_per_sample(decoder.sample_fmt) > kBytesPerCdSample);
}

SoundForm formOf(const AVFrame& frame) {
    SoundForm form{static_cast<AVSampleFormat>(frame.format), frame.sample_rate, frame.ch_layout};
    if (form.speakers.order != AV_CHANNEL_ORDER_NATIVE) {
        av_channel_layout_default(&form.speakers, frame.ch_layout.nb_channels);
    }
    return form;
}

}  // namespace

SoundDecoder::SoundDecoder(std::u16string_view path, ByteRange link, Use use)
    : input_(path, link),
      rate_(use == Use::soundAtOwnRate ? input_.stream().codecpar->sample_rate : kSamplesPerSecond),
      seeksByDecoding_(isSoughtWrongly(input_)),
      decoder_(openDecoder(input_.stream(), input_.timeBase())),
      packet_(made(av_packet_alloc())),
      frame_(made(av_frame_alloc())) {
    const AVCodecParameters& stored = *input_.stream().codecpar;
    // Vorbis may begin with short frames, and FFmpeg is unsure of the times between those and long
    // ones.
    constexpr int kLongVorbisFrame = 2048;
    if (stored.codec_id == AV_CODEC_ID_VORBIS) longestFrame_ = kLongVorbisFrame;
    if (input_.bareFrames()) startTime_ = 0;

    const StoredLength length = lengthOf(input_, use == Use::information);
    const std::int64_t samples = atRate(rate_, length.samples, stored.sample_rate);
    properties_ = {.samples = static_cast<std::uint64_t>(samples),
                   .decodedRate = static_cast<DWORD>(rate_),
                   .sampleRate = static_cast<DWORD>(stored.sample_rate),
                   .channels = static_cast<DWORD>(stored.ch_layout.nb_channels),
                   .isFloat = holdsFloats(*decoder_),
                   .isFinerThanCd = isFinerThanCd(*decoder_)};
    tolerance_ = atRate(rate_, length.tolerance, stored.sample_rate);
    // What was whole at the rate of a CD is so at this one.
    if (use == Use::soundAtOwnRate) tolerance_ += rate_ / 1000;
    properties_.samples -= findBeginning();
}

std::uint64_t SoundDecoder::findBeginning() {
    const AVStream& stream = input_.stream();
    const bool isWithinMusic = input_.format() == "ogg" && stream.start_time > 0;
    if (!isWithinMusic || !decode() || !startTime_) return 0;
    const std::int64_t silent = std::max<std::int64_t>(*startTime_ - stream.start_time, 0);
    const std::int64_t samples = av_rescale_q(silent, stream.time_base, {1, rate_});
    return std::min<std::uint64_t>(samples, properties_.samples);
}

SoundDecoder::Sound SoundDecoder::read(std::span<ExactSample> into) {
    const std::uint64_t left = properties_.samples - delivered_;
    into = into.first(std::min<std::uint64_t>(into.size(), left));
    bool isDamaged = false;
    std::size_t count = 0;
    while (count < into.size() && (taken_ < ready_.size() || decode())) {
        const std::size_t next = std::min(into.size() - count, ready_.size() - taken_);
        std::ranges::copy(std::span(ready_).subspan(taken_, next), into.begin() + count);
        taken_ += next;
        count += next;
        isDamaged |= isReadyDamaged_;
    }
    isDamaged |= count < into.size() && left - count > tolerance_;
    isDamaged |= !into.empty() && into.size() == left && holdsMore();
    std::ranges::fill(into.subspan(count), ExactSample());
    delivered_ += into.size();
    return {into.size(), isDamaged};
}

void SoundDecoder::seek(std::uint64_t sample) {
    // Lossy decoders need the packets before to get going.
    const std::uint64_t preRoll = rate_ / 2;
    const std::uint64_t before = std::exchange(delivered_, std::min(sample, properties_.samples));
    if (delivered_ == before || delivered_ == properties_.samples) return;
    if (seeksByDecoding_) return skip(taken_ + delivered_ - before);
    if (!startTime_ && !decode()) return;

    // The converter gives the same samples as before only if it begins where both rates meet.
    const std::uint64_t rate = properties_.sampleRate;
    const std::uint64_t meetings = std::gcd<std::uint64_t>(rate_, rate);
    const std::uint64_t step = rate_ / meetings;
    const std::uint64_t steps = (delivered_ - std::min(delivered_, preRoll)) / step;
    goesOnAt_ = static_cast<std::int64_t>(steps * (rate / meetings));
    const std::int64_t time =
        av_rescale_q(*goesOnAt_, {1, static_cast<int>(rate)}, input_.timeBase());
    // Some packets for the decoder lie before the start.
    input_.seek(steps == 0 ? -kTicksPerSecond : *startTime_ + time);
    decoder_ = openDecoder(input_.stream(), input_.timeBase());
    converter_ = nullptr;
    hasFrame_ = false;
    missing_ = 0;
    ready_.clear();
    skip(delivered_ - steps * step);
}

void SoundDecoder::skip(std::uint64_t samples) {
    while (samples >= ready_.size()) {
        samples -= ready_.size();
        if (!decode()) return;
    }
    taken_ = samples;
}

bool SoundDecoder::holdsMore() {
    const std::size_t silence = rate_ / 2;
    std::size_t more = ready_.size() - taken_;
    while (more < silence && decode()) more += ready_.size();
    return more >= silence;
}

bool SoundDecoder::decode() {
    ready_.clear();
    taken_ = 0;
    while (ready_.empty()) {
        isReadyDamaged_ = missing_ > 0;
        if (missing_ > 0) {
            convertSilence();
        } else if (std::exchange(hasFrame_, false)) {
            convert(*frame_);
        } else if (const int result = avcodec_receive_frame(decoder_.get(), frame_.get());
                   result == AVERROR(EAGAIN)) {
            sendPacket();
        } else if (result == AVERROR_EOF) {
            // Whoever has sought may be behind all that there is.
            if (form_.rate == 0 && goesOnAt_ == 0) throw kDamaged;
            if (!converter_) return false;
            convert(nullptr, 0);
            converter_ = nullptr;
        } else if (result < 0) {
            packetFailed(result);
        } else if (frame_->decode_error_flags == 0) {
            placeFrame();
        }
    }
    return true;
}

void SoundDecoder::sendPacket() {
    const bool more = input_.read(*packet_);
    // What the decoder still knows does not belong to this packet.
    if (more && packet_->flags & AV_PKT_FLAG_CORRUPT) avcodec_flush_buffers(decoder_.get());
    const int result = avcodec_send_packet(decoder_.get(), more ? packet_.get() : nullptr);
    if (result < 0) packetFailed(result);
}

/// What has a time below 0 is there only for the decoder.
void SoundDecoder::beginAt(std::int64_t time) {
    startTime_ = std::max<std::int64_t>(time, 0);
}

/// The time of the next frame shows what is missing.
void SoundDecoder::packetFailed(int result) {
    if (result == AVERROR(ENOMEM)) checkMedia(result);
    if (!startTime_ && packet_->pts != AV_NOPTS_VALUE) beginAt(packet_->pts);
}

std::int64_t SoundDecoder::samplesIn(std::int64_t time) const {
    const AVRational base = input_.timeBase();
    const int rate = frame_->sample_rate;
    const std::int64_t samples = av_rescale_q(time, base, {1, rate});
    if (base.den % (std::int64_t{base.num} * rate) == 0) return samples;
    // Only whole frames go missing, which such times tell roughly.
    const std::int64_t whole = std::max(frame_->nb_samples, 1);
    return av_rescale(samples, 1, whole) * whole;
}

void SoundDecoder::placeFrame() {
    AVFrame& frame = *frame_;
    const std::int64_t due = nextTime_;
    const std::int64_t told = frame.best_effort_timestamp;
    const std::int64_t time = told == AV_NOPTS_VALUE ? due : told;
    nextTime_ = time + av_rescale_q(frame.nb_samples, {1, frame.sample_rate}, input_.timeBase());
    hasFrame_ = true;
    if (!startTime_) beginAt(time);
    if (!goesOnAt_) {
        // The times in the last page of an Ogg file may be off by a part of a frame.
        longestFrame_ = std::max(longestFrame_, frame.nb_samples);
        missing_ = samplesIn(time - due);
        if (missing_ < longestFrame_ / 2) missing_ = 0;
        return;
    }
    const std::int64_t wanted = av_rescale(*goesOnAt_, frame.sample_rate, properties_.sampleRate);
    missing_ = samplesIn(time - *startTime_) - wanted;
    const int early = static_cast<int>(std::clamp<std::int64_t>(-missing_, 0, frame.nb_samples));
    frame.nb_samples -= early;
    hasFrame_ = frame.nb_samples > 0;
    if (!hasFrame_) return;
    av_samples_copy(frame.extended_data, frame.extended_data, 0, early, frame.nb_samples,
                    frame.ch_layout.nb_channels, static_cast<AVSampleFormat>(frame.format));
    goesOnAt_.reset();
}

void SoundDecoder::convertSilence() {
    constexpr std::int64_t kMost = kSamplesPerSecond;
    const Frame silence(made(av_frame_alloc()));
    silence->format = frame_->format;
    silence->sample_rate = frame_->sample_rate;
    checkMedia(av_channel_layout_copy(&silence->ch_layout, &frame_->ch_layout));
    silence->nb_samples = static_cast<int>(std::min(missing_, kMost));
    checkMedia(av_frame_get_buffer(silence.get(), 0));
    checkMedia(av_samples_set_silence(silence->extended_data, 0, silence->nb_samples,
                                      silence->ch_layout.nb_channels,
                                      static_cast<AVSampleFormat>(silence->format)));
    missing_ -= silence->nb_samples;
    convert(*silence);
}

void SoundDecoder::convert(const AVFrame& frame) {
    const SoundForm form = formOf(frame);
    if (!converter_ || form != form_) {
        if (converter_) convert(nullptr, 0);
        converter_ = openConverter(form, exactForm(rate_));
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
