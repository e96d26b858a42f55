/*
 * Opens a sound file with FFmpeg, picks its best audio stream and hands out that stream's packets
 * and tags. The constructor does all the checks and throws for files that are damaged, protected
 * or without sound. Where BareFrames takes the file on, reading, seeking and the time base go
 * through it, otherwise through the demuxer. Calls that touch the file pass through `media_`, so a
 * failing disk is reported as such and not as bad data.
 */
#include "outside/codecs/media_input.h"

#include <span>
#include <utility>

#include "outside/codecs/edit_list.h"
#include "platform/base/code_page.h"
#include "platform/base/text.h"

namespace tovan::codecs {
namespace {

/// A file's content decides what it is, whatever its name. It must not pass as a play list that has
/// other files opened.
constexpr const char* kFormats = "aac,ac3,aiff,asf,eac3,flac,mov,mp3,ogg,w64,wav";

Demuxer openDemuxer(MediaFile& media, File& file, const std::string& name) {
    // Must come before the demuxer is opened, which already reads through these bytes.
    if (auto edits = exactEdits(file)) media.correct(std::move(*edits));
    AVFormatContext* demuxer = made(avformat_alloc_context());
    demuxer->pb = media.context();
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", kFormats, 0);
    // On failure FFmpeg frees the demuxer itself and sets the pointer to null, so the owner is
    // made only after the call. The options come back with whatever wasn't used, and must be freed
    // in either case.
    const int result = avformat_open_input(&demuxer, name.c_str(), nullptr, &options);
    av_dict_free(&options);
    Demuxer owner(demuxer);
    media.check(result);
    return owner;
}

/// FFmpeg reads the header of a RIFX file, and then takes its samples for little-endian.
void useBigEndianSamples(AVFormatContext& demuxer) {
    static constexpr std::pair<AVCodecID, AVCodecID> kTwins[] = {
        {AV_CODEC_ID_PCM_S16LE, AV_CODEC_ID_PCM_S16BE},
        {AV_CODEC_ID_PCM_S24LE, AV_CODEC_ID_PCM_S24BE},
        {AV_CODEC_ID_PCM_S32LE, AV_CODEC_ID_PCM_S32BE},
        {AV_CODEC_ID_PCM_F32LE, AV_CODEC_ID_PCM_F32BE},
        {AV_CODEC_ID_PCM_F64LE, AV_CODEC_ID_PCM_F64BE}};
    for (AVStream* stream : std::span(demuxer.streams, demuxer.nb_streams)) {
        for (const auto& [little, big] : kTwins)
            if (stream->codecpar->codec_id == little) stream->codecpar->codec_id = big;
    }
}

// Protected music in MP4 files has the codec tag "drms"; ASF files tell it in their metadata.
bool isProtected(const AVFormatContext& demuxer, const AVStream& stream) {
    return stream.codecpar->codec_tag == MKTAG('d', 'r', 'm', 's') ||
           av_dict_get(demuxer.metadata, "ASF_Protection_Type", nullptr, 0);
}

}  // namespace

// The members build on each other: the file is opened, `media_` wraps it and the demuxer reads
// through that.
MediaInput::MediaInput(std::u16string_view path, ByteRange link)
    : path_(path),
      link_(link),
      file_(path, Access::read, Share::read, Disposition::openExisting),
      media_(file_, MediaFile::For::reading, link),
      demuxer_(openDemuxer(media_, file_, toUtf8(path))) {
    constexpr CodecResult kDamaged = fileFailure(ERROR_INVALID_DATA);
    if (isEndMissing(*demuxer_, media_)) throw kDamaged;
    media_.check(avformat_find_stream_info(demuxer_.get(), nullptr));
    const int index =
        media_.check(av_find_best_stream(demuxer_.get(), AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0));
    if (isBigEndianWave(*demuxer_, media_)) useBigEndianSamples(*demuxer_);
    for (unsigned i = 0; i < demuxer_->nb_streams; ++i) {
        // Spares the demuxer the work for other streams, such as cover pictures. read() still
        // compares the index, as not every demuxer heeds this.
        demuxer_->streams[i]->discard = AVDISCARD_ALL;
    }
    stream_ = demuxer_->streams[index];
    stream_->discard = AVDISCARD_DEFAULT;
    if (stream_->codecpar->sample_rate <= 0) throw kDamaged;
    if (isProtected(*demuxer_, *stream_)) throw fileFailure(ERROR_FILE_ENCRYPTED);
    bareFrames_ = BareFrames::in(*demuxer_, media_);
}

// Times from read() and for seek() are in this unit. With bare frames it is the tick of
// FrameHeader: 1152 samples at 44,100 Hz last 1152 * 640 = 737,280 ticks.
AVRational MediaInput::timeBase() const {
    return bareFrames_ ? AVRational{1, kTicksPerSecond} : stream_->time_base;
}

bool MediaInput::read(AVPacket& packet) {
    if (bareFrames_) {
        av_packet_unref(&packet);
        return bareFrames_->read(packet);
    }
    for (;;) {
        // Frees the packet of the round before, which may belong to another stream.
        av_packet_unref(&packet);
        const std::int64_t before = avio_tell(media_.context());
        const int result = av_read_frame(demuxer_.get(), &packet);
        if (result == AVERROR_EOF) {
            // FFmpeg may also call it the end when the disk failed; only without a stored failure
            // is it the real one.
            media_.check(0);
            return false;
        }
        // Of Ogg, FFmpeg gives up where no page begins for long, but goes on from there.
        const bool goesOn = result == AVERROR_INVALIDDATA && format() == "ogg" &&
                            avio_tell(media_.context()) > before;
        // check() throws for all other errors, so a packet that gets past it is good, and one of
        // another stream leads to the next round.
        if (!goesOn && media_.check(result) >= 0 && packet.stream_index == stream_->index)
            return true;
    }
}

// Tries a packet at or before the time, then one near it, and at last the beginning; only if that
// fails too does it throw. The caller must therefore expect packets from before the time it asked
// for.
void MediaInput::seek(std::int64_t time) {
    if (bareFrames_) return bareFrames_->seek(time);
    const auto seeks = [&](std::int64_t to, int flags) {
        return av_seek_frame(demuxer_.get(), stream_->index, to, flags) >= 0;
    };
    // Before the first packet there is none to go back to, and none is found in damaged sound.
    if (!seeks(time, AVSEEK_FLAG_BACKWARD) && !seeks(time, 0))
        media_.check(av_seek_frame(demuxer_.get(), stream_->index, 0, 0));
}

std::u16string MediaInput::tag(const char* name) const {
    // The file's own tags win over those of the stream, where Ogg keeps its comments. An empty
    // value counts as missing, so the stream is still asked.
    for (const AVDictionary* tags : {demuxer_->metadata, stream_->metadata}) {
        const AVDictionaryEntry* entry = av_dict_get(tags, name, nullptr, 0);
        // Those of ID3v1 and RIFF INFO are still as they are in the file.
        if (entry && *entry->value) return asMeant(fromAnsi(entry->value), tags);
    }
    return {};
}

std::u16string MediaInput::asMeant(std::u16string text, const AVDictionary* tags) const {
    if (format() != "mp3") return text;
    // Each tag is judged together with the same three texts, so that a short one doesn't stand
    // alone. The line breaks keep the last letter of one from meeting the first of the next.
    std::u16string all;
    for (const char* name : {"title", "artist", "album"}) {
        const AVDictionaryEntry* entry = av_dict_get(tags, name, nullptr, 0);
        if (entry) all.append(fromAnsi(entry->value)) += u'\n';
    }
    return rereadLatin1(text, all);
}

}  // namespace tovan::codecs
