/*
 * Encodes stereo samples with FFmpeg and muxes the packets into the target. write() gathers
 * samples in waiting_ and cuts them into whole frames; encode() puts a run-up before the first
 * where the encoding wants one, encodeFrame() converts a frame and stamps it with position_, and
 * send() carries finished packets into the muxer. The constructor already writes the header, so
 * the tags are settled there. finish() is the last call: it adds the lead-out, drains the encoder
 * and commits the target.
 */
#include "outside/codecs/sound_encoder.h"

#include <taglib/id3v2tag.h>
#include <taglib/tpropertymap.h>

#include <algorithm>

#include "codec/encoder_choice.h"
#include "platform/base/text.h"

namespace tovan::codecs {
namespace {

/// The place of the chosen step in the tables of an encoding.
std::size_t qualityStep(DWORD quality) {
    // Best comes first, so of several bits the best wins: QUALITY_GOOD with QUALITY_POOR gives 2.
    // Without any of them the step is 1, that of QUALITY_BETTER.
    constexpr DWORD steps[] = {QUALITY_BEST, QUALITY_BETTER, QUALITY_GOOD, QUALITY_NORMAL,
                               QUALITY_POOR};
    const auto step = std::ranges::find_if(steps, [&](DWORD bit) { return quality & bit; });
    return step == std::end(steps) ? 1 : step - steps;
}

// Prefers 16-bit samples, interleaved or planar, as the input has 16 bits; otherwise the first
// format that the encoder lists.
AVSampleFormat sampleFormat(const AVCodec& codec) {
    for (const AVSampleFormat* format = codec.sample_fmts; *format != AV_SAMPLE_FMT_NONE;
         ++format) {
        if (av_get_packed_sample_fmt(*format) == AV_SAMPLE_FMT_S16) return *format;
    }
    return codec.sample_fmts[0];
}

/// Some tags belong to one container.
bool isKnownTo(std::string_view container, std::string_view tag) {
    return container == "asf" || !tag.starts_with("WM/");
}

Muxer openMuxer(const Encoding& encoding, AVIOContext* file, const Tags& tags) {
    AVFormatContext* muxer = nullptr;
    checkMedia(avformat_alloc_output_context2(&muxer, nullptr, encoding.container, nullptr));
    Muxer owner(muxer);
    muxer->pb = file;
    checkMedia(av_set_options_string(muxer->priv_data, encoding.options, "=", ":"));
    for (const auto& [name, text] : tags) {
        if (text.empty() || !isKnownTo(encoding.container, name)) continue;
        av_dict_set(&muxer->metadata, name, toUtf8(text).c_str(), 0);
    }
    return owner;
}

Coder openEncoder(const Encoding& encoding, DWORD quality, bool headerInContainer) {
    const AVCodec* codec = avcodec_find_encoder_by_name(encoding.encoder);
    if (!codec) throw fileFailure(ERROR_NOT_SUPPORTED);
    Coder encoder(made(avcodec_alloc_context3(codec)));
    encoder->sample_rate = kSamplesPerSecond;
    encoder->time_base = {1, kSamplesPerSecond};
    encoder->ch_layout = AV_CHANNEL_LAYOUT_STEREO;
    encoder->sample_fmt = sampleFormat(*codec);
    const std::size_t step = qualityStep(quality);
    // A quality scale needs a table, and either an encoding that is always variable or a caller
    // who asks for it. Otherwise the bit rate counts, and a rate of 0 leaves the encoder at its
    // own default.
    if (encoding.variable && (encoding.alwaysVariable || quality & QUALITY_ENABLE_VBR)) {
        encoder->flags |= AV_CODEC_FLAG_QSCALE;
        // FFmpeg counts quality in lambda units, 118 to a step: a table value of 2 becomes 236.
        encoder->global_quality = static_cast<int>(FF_QP2LAMBDA * (*encoding.variable)[step]);
    } else if (encoding.bitRates[step]) {
        encoder->bit_rate = encoding.bitRates[step];
    }
    checkMedia(av_set_options_string(encoder->priv_data, encoding.encoderOptions, "=", ":"));
    if (headerInContainer) encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    checkMedia(avcodec_open2(encoder.get(), codec, nullptr));
    return encoder;
}

void writeInFront(AVIOContext* file, const Tags& tags) {
    TagLib::PropertyMap properties;
    for (const auto& [name, text] : tags) {
        if (text.empty() || !isKnownTo("id3", name)) continue;
        properties.insert(name == std::string_view("track") ? "TRACKNUMBER" : name,
                          TagLib::String(toUtf8(text), TagLib::String::UTF8));
    }
    if (properties.isEmpty()) return;
    TagLib::ID3v2::Tag tag;
    tag.setProperties(properties);
    const TagLib::ByteVector bytes = tag.render();
    avio_write(file, reinterpret_cast<const std::uint8_t*>(bytes.data()),
               static_cast<int>(bytes.size()));
}

/// The music turned over at its first sample, so that it goes on smoothly from there.
std::vector<StereoSample> runUpTo(std::span<const StereoSample> music, std::int64_t length) {
    const auto turnedOver = [](std::int16_t first, std::int16_t later) {
        return static_cast<std::int16_t>(std::clamp(2 * first - later, -INT16_MAX, INT16_MAX));
    };
    std::vector<StereoSample> before;
    // Farthest first: music of 10, 12, 15 and a length of 2 give 5 and 8, which lead up to the 10.
    // Music shorter than the length has its last sample repeated; it needs at least one.
    for (std::size_t distance = length; distance > 0; --distance) {
        const StereoSample later = music[std::min(distance, music.size() - 1)];
        before.push_back(
            {turnedOver(music[0].left, later.left), turnedOver(music[0].right, later.right)});
    }
    return before;
}

}  // namespace

SoundEncoder::SoundEncoder(std::u16string_view path, const Encoding& encoding, DWORD quality,
                           const Tags& tags)
    : target_(path),
      media_(target_.file(), MediaFile::For::writing),
      muxer_(openMuxer(encoding, media_.context(), tags)),
      encoder_(openEncoder(encoding, quality, muxer_->oformat->flags & AVFMT_GLOBALHEADER)),
      converter_(openConverter(cdForm(),
                               {encoder_->sample_fmt, encoder_->sample_rate, encoder_->ch_layout})),
      frame_(made(av_frame_alloc())),
      packet_(made(av_packet_alloc())),
      frameSize_(encoder_->frame_size ? encoder_->frame_size : 4096),
      leadOut_(encoding.leadOut) {
    // Before avformat_write_header(), or the tag would not stand at the start of the file.
    if (encoding.tagsInFront) writeInFront(media_.context(), tags);
    AVStream* stream = made(avformat_new_stream(muxer_.get(), nullptr));
    // Only a wish: avformat_write_header() may choose another time base, which is why send()
    // rescales.
    stream->time_base = encoder_->time_base;
    checkMedia(avcodec_parameters_from_context(stream->codecpar, encoder_.get()));
    media_.check(avformat_write_header(muxer_.get(), nullptr));
    waiting_.resize(encoding.leadIn);
    // The first encode() fills just this one frame with the run-up and so brings position_ to 0.
    if (encoding.runsUp) position_ = -static_cast<std::int64_t>(frameSize_);
}

void SoundEncoder::write(std::span<const StereoSample> samples) {
    waiting_.insert(waiting_.end(), samples.begin(), samples.end());
    std::span<const StereoSample> left = waiting_;
    // With frames of 1024, 3000 waiting samples make two frames and leave 952. `left` looks into
    // waiting_, so nothing is erased before the loop ends.
    for (; left.size() >= frameSize_; left = left.subspan(frameSize_)) {
        encode(left.first(frameSize_));
    }
    waiting_.erase(waiting_.begin(), waiting_.end() - left.size());
}

void SoundEncoder::finish() {
    // Taken before the lead-out is added, which thus lies beyond the end. While a run-up is still
    // to come, position_ is negative and counts as 0.
    end_ = std::max<std::int64_t>(position_, 0) + std::ssize(waiting_);
    write(std::vector<StereoSample>(leadOut_));
    if (!waiting_.empty()) encode(waiting_);
    send(nullptr);
    media_.check(av_write_trailer(muxer_.get()));
    avio_flush(media_.context());
    // Writes are buffered, so an error may show only after the flush; the target is replaced only
    // when there is none.
    media_.check(media_.context()->error);
    if (!target_.commit()) throw fileFailure(GetLastError());
}

void SoundEncoder::encode(std::span<const StereoSample> samples) {
    if (position_ < 0) encodeFrame(runUpTo(samples, -position_));
    encodeFrame(samples);
}

void SoundEncoder::encodeFrame(std::span<const StereoSample> samples) {
    av_frame_unref(frame_.get());
    frame_->format = encoder_->sample_fmt;
    frame_->ch_layout = encoder_->ch_layout;
    frame_->sample_rate = encoder_->sample_rate;
    frame_->nb_samples = static_cast<int>(samples.size());
    frame_->pts = position_;
    checkMedia(av_frame_get_buffer(frame_.get(), 0));
    const auto* from = reinterpret_cast<const std::uint8_t*>(samples.data());
    checkMedia(swr_convert(converter_.get(), frame_->extended_data, frame_->nb_samples, &from,
                           frame_->nb_samples));
    position_ += frame_->nb_samples;
    send(frame_.get());
}

/// Without a frame, what the encoder still holds back.
void SoundEncoder::send(const AVFrame* frame) {
    checkMedia(avcodec_send_frame(encoder_.get(), frame));
    for (;;) {
        const int result = avcodec_receive_packet(encoder_.get(), packet_.get());
        // One frame may yield no packet or several: EAGAIN asks for more input, EOF comes once the
        // encoder is drained.
        if (result == AVERROR(EAGAIN) || result == AVERROR_EOF) return;
        checkMedia(result);
        packet_->stream_index = 0;
        // With an end_ of 5000, a packet at 4096 that lasts 1024 is cut to 904. end_ counts
        // samples, so this comes before the rescaling.
        if (packet_->pts + packet_->duration > end_)
            packet_->duration = std::max<std::int64_t>(end_ - packet_->pts, 0);
        av_packet_rescale_ts(packet_.get(), encoder_->time_base, muxer_->streams[0]->time_base);
        media_.check(av_write_frame(muxer_.get(), packet_.get()));
        av_packet_unref(packet_.get());
    }
}

}  // namespace tovan::codecs
