#pragma once

#include <string>
#include <string_view>

#include "codec/codecs.h"
#include "outside/codecs/bare_frames.h"
#include "outside/codecs/media.h"
#include "outside/codecs/missing_end.h"

namespace tovan::codecs {

/// The sound in a file as it is stored: packets for a decoder. What goes wrong is thrown as a
/// CodecResult.
class MediaInput {
  public:
    /// `link` is one of those that linksOf() finds in the file.
    MediaInput(std::u16string_view path, ByteRange link);

    /// Another look at the same sound.
    MediaInput reopened() const { return {path_, link_}; }
    /// FFmpeg's name of the file format.
    std::string_view format() const { return demuxer_->iformat->name; }
    bool isDurationGuessed() const {
        return demuxer_->duration_estimation_method == AVFMT_DURATION_FROM_BITRATE;
    }
    /// None for a file with a container.
    BareFrames* bareFrames() const { return bareFrames_.get(); }
    AVStream& stream() const { return *stream_; }
    /// That of the packets.
    AVRational timeBase() const;
    /// False at the end.
    bool read(AVPacket& packet);
    /// Goes to a packet at or before a time.
    void seek(std::int64_t time);
    /// A tag by FFmpeg's name for it; empty when there is none.
    std::u16string tag(const char* name) const;

  private:
    /// The texts of ID3v2 may be in another encoding than they say.
    std::u16string asMeant(std::u16string text, const AVDictionary* tags) const;

    const std::u16string path_;
    const ByteRange link_;
    File file_;
    MediaFile media_;
    Demuxer demuxer_;
    AVStream* stream_ = nullptr;
    std::unique_ptr<BareFrames> bareFrames_;
};

}  // namespace tovan::codecs
