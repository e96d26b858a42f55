#pragma once

#include <string>
#include <vector>

#include "codec/codecs.h"
#include "outside/codecs/formats.h"
#include "outside/codecs/media.h"

namespace tovan::codecs {

/// Tags by FFmpeg's names for them.
using Tags = std::vector<std::pair<const char*, std::u16string>>;

/// Writes the sound of a CD to a file. What goes wrong is thrown as a CodecResult; then, or when
/// the encoder goes before finish(), the target is as it was.
class SoundEncoder {
  public:
    /// `quality` is made of EncoderQuality.
    SoundEncoder(std::u16string_view path, const Encoding& encoding, DWORD quality,
                 const Tags& tags);

    void write(std::span<const StereoSample> samples);
    /// Puts the whole file in place.
    void finish();

  private:
    void encode(std::span<const StereoSample> samples);
    void encodeFrame(std::span<const StereoSample> samples);
    void send(const AVFrame* frame);

    ReplacementFile target_;
    MediaFile media_;
    Muxer muxer_;
    Coder encoder_;
    Converter converter_;
    Frame frame_;
    Packet packet_;
    const std::size_t frameSize_;
    const std::size_t leadOut_;
    /// Below 0 before the music.
    std::int64_t position_ = 0;
    /// Of the music, once it is known. What follows is no part of the length that a file tells.
    std::int64_t end_ = INT64_MAX;
    std::vector<StereoSample> waiting_;
};

}  // namespace tovan::codecs
