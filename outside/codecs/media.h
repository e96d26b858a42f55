#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libavutil/intreadwrite.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
}

#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "codec/result.h"
#include "platform/base/owned.h"
#include "platform/system/files.h"

/// FFmpeg's objects, each with an owner, and its files and failures as the suite knows them.
namespace tovan::codecs {

template <auto release>
struct Releases {
    template <class Object>
    void operator()(Object* object) const {
        release(&object);
    }
};
using Packet = std::unique_ptr<AVPacket, Releases<av_packet_free>>;
using Frame = std::unique_ptr<AVFrame, Releases<av_frame_free>>;
using Coder = std::unique_ptr<AVCodecContext, Releases<avcodec_free_context>>;
using Converter = std::unique_ptr<SwrContext, Releases<swr_free>>;
using Demuxer = std::unique_ptr<AVFormatContext, Releases<avformat_close_input>>;
using Muxer = Owned<AVFormatContext, avformat_free_context>;

/// Passes a result of FFmpeg on; throws a failure as a CodecResult.
int checkMedia(int result);

/// The form in which sound comes or goes.
struct SoundForm {
    AVSampleFormat format = AV_SAMPLE_FMT_NONE;
    int rate = 0;
    AVChannelLayout speakers{};

    friend bool operator==(const SoundForm& a, const SoundForm& b) {
        return a.format == b.format && a.rate == b.rate &&
               av_channel_layout_compare(&a.speakers, &b.speakers) == 0;
    }
};
/// That of StereoSample.
SoundForm cdForm();
/// That of ExactSample.
SoundForm exactForm(int rate);
/// What becomes of so many samples at the rate `to`, a last one that isn't full counted.
std::int64_t atRate(int to, std::int64_t samples, int from);
/// What several speakers share is mixed so that it stays within full scale.
Converter openConverter(SoundForm from, SoundForm to);

/// A part of a file.
struct ByteRange {
    std::int64_t begin = 0;
    std::int64_t end = INT64_MAX;
};

/// What is read from a file at a place instead of what stands there.
struct CorrectedBytes {
    std::int64_t at = 0;
    std::vector<std::uint8_t> bytes;

    /// Puts them into what was read from a place of the file.
    void applyTo(std::span<std::uint8_t> read, std::int64_t from) const;
};

/// An open file in FFmpeg's hands, or a part of it that is a file to FFmpeg. Throws the reason when
/// it isn't open. After a failure nobody gets any more of it: a disk takes up to a minute to give
/// up on a bad sector, and demuxers that have met one still probe, resync and seek.
class MediaFile {
  public:
    enum class For { reading, writing };
    MediaFile(File& file, For use, ByteRange part = {});
    MediaFile(const MediaFile&) = delete;
    MediaFile& operator=(const MediaFile&) = delete;
    ~MediaFile();

    AVIOContext* context() const { return context_; }
    /// Before anything is read.
    void correct(CorrectedBytes bytes) { corrected_ = std::move(bytes); }

    /// The same for calls that use the file: when it was the reason, the failure says so.
    int check(int result) const;
    /// What stands at a place; answers how much of it there is. FFmpeg goes on behind it.
    std::size_t readAt(std::int64_t at, std::span<std::uint8_t> into) const;
    /// The same, but FFmpeg goes on where it was.
    std::vector<std::uint8_t> bytesAt(std::int64_t at, std::int64_t count) const;

  private:
    static int read(void* self, std::uint8_t* into, int size);
    static int write(void* self, std::uint8_t* data, int size);
    static std::int64_t seek(void* self, std::int64_t offset, int whence);
    int failed();

    File& file_;
    const ByteRange part_;
    CorrectedBytes corrected_;
    AVIOContext* context_ = nullptr;
    DWORD failure_ = ERROR_SUCCESS;
};

/// FFmpeg's objects come empty when there is no memory.
template <class Object>
Object* made(Object* object) {
    if (!object) throw CodecResult::outOfMemory;
    return object;
}

}  // namespace tovan::codecs
