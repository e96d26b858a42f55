#pragma once

#include <vector>

#include "outside/codecs/media_length.h"

namespace tovan::codecs {

/// The sound in a file as a CD holds it. What goes wrong is thrown as a CodecResult.
class SoundDecoder {
  public:
    /// `quick` as in lengthOf().
    SoundDecoder(std::u16string_view path, bool quick);

    const std::u16string& path() const { return input_.path(); }
    const AudioProperties& properties() const { return properties_; }
    std::u16string tag(const char* name) const { return input_.tag(name); }

    /// Fewer samples than there is room for only at the end. Throws where sound is damaged, and at
    /// the end when the file holds less or more than it said.
    std::size_t read(std::span<StereoSample> into);
    /// Forward from there, when the time stamps of the file lead nowhere.
    bool canSeekTo(std::uint64_t sample) const { return !seeksByDecoding_ || sample >= delivered_; }
    void seek(std::uint64_t sample);

  private:
    /// Opens the file, and knows no length.
    explicit SoundDecoder(std::u16string_view path);
    /// Decodes all that is left.
    std::uint64_t countSamples();
    void skip(std::uint64_t samples);
    /// Where the stream begins, in its time base.
    std::int64_t startTime() const;
    /// Whether there is more behind the end than the silence that encoders add.
    bool holdsMore();
    /// Puts what comes next into `ready_`; false at the end.
    bool decode();
    void sendPacket();
    void convert(const AVFrame& frame);
    void convert(const std::uint8_t* const* data, int count);
    void packetFailed(int result);

    MediaInput input_;
    /// The time stamps of its packets are no measure for the whole file.
    bool seeksByDecoding_ = false;
    Coder decoder_;
    Packet packet_;
    Frame frame_;
    /// Of the frames; it may change within a file.
    SoundForm form_;
    Converter converter_;

    AudioProperties properties_;
    std::uint64_t tolerance_ = 0;
    std::uint64_t delivered_ = 0;

    std::vector<StereoSample> ready_;
    std::size_t taken_ = 0;
    /// Of the first frame in `ready_`.
    std::int64_t readyTime_ = AV_NOPTS_VALUE;
    /// Whether the last frame reached the length that the header tells.
    bool reachedEnd_ = false;
};

}  // namespace tovan::codecs
