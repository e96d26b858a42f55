#pragma once

#include <optional>
#include <vector>

#include "outside/codecs/media_length.h"

namespace tovan::codecs {

/// The sound in a file, or in a link of it, at the rate of a CD. Its packets say when it is heard:
/// what cannot be decoded becomes silence of that length, and all else keeps its place. What goes
/// wrong is thrown as a CodecResult.
class SoundDecoder {
  public:
    enum class Use {
        sound,
        /// At the sampling rate of the file.
        soundAtOwnRate,
        /// Its length may be less exact, as with a quick lengthOf().
        information,
    };
    SoundDecoder(std::u16string_view path, ByteRange link, Use use);

    /// Of the samples that it gives.
    int rate() const { return rate_; }
    const AudioProperties& properties() const { return properties_; }
    std::u16string tag(const char* name) const { return input_.tag(name); }

    struct Sound {
        /// Fewer samples than there is room for only at the end.
        std::size_t samples = 0;
        /// Some of it is silence in place of damaged sound, or at the end the file holds more than
        /// it said.
        bool isDamaged = false;
    };
    Sound read(std::span<ExactSample> into);
    /// Of the sample that comes next.
    std::uint64_t position() const { return delivered_; }
    /// Some files can only be sought forward.
    bool canSeekTo(std::uint64_t sample) const { return !seeksByDecoding_ || sample >= delivered_; }
    void seek(std::uint64_t sample);

  private:
    /// A recorded broadcast begins within the music. Answers how many samples of it are only there
    /// for the decoder.
    std::uint64_t findBeginning();
    void skip(std::uint64_t samples);
    /// Whether there is more behind the end than the silence that encoders add.
    bool holdsMore();

    /// Puts what comes next into `ready_`; false at the end.
    bool decode();
    void sendPacket();
    void packetFailed(int result);
    void beginAt(std::int64_t time);
    /// Finds out what is missing before the frame that was just decoded.
    void placeFrame();
    std::int64_t samplesIn(std::int64_t time) const;

    void convertSilence();
    void convert(const AVFrame& frame);
    void convert(const std::uint8_t* const* data, int count);

    MediaInput input_;
    const int rate_;
    /// To any place that the decoder has passed, only from the beginning.
    const bool seeksByDecoding_;
    Coder decoder_;
    Packet packet_;
    Frame frame_;
    /// Of the frames; it may change within a file.
    SoundForm form_;
    Converter converter_;

    AudioProperties properties_;
    std::uint64_t tolerance_ = 0;
    std::uint64_t delivered_ = 0;

    /// Where the sound begins, in the time of the packets.
    std::optional<std::int64_t> startTime_;
    /// When the next frame is due, unless there is a place at which the sound is to begin or go on.
    std::int64_t nextTime_ = 0;
    /// That place in samples of the file.
    std::optional<std::int64_t> goesOnAt_ = 0;
    /// Samples that are missing before `frame_`, at its rate.
    std::int64_t missing_ = 0;
    int longestFrame_ = 0;
    bool hasFrame_ = false;

    std::vector<ExactSample> ready_;
    std::size_t taken_ = 0;
    bool isReadyDamaged_ = false;
};

}  // namespace tovan::codecs
