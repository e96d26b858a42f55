#pragma once

#include <optional>
#include <string>
#include <vector>

#include "outside/codecs/sound_decoder.h"

namespace tovan::codecs {

/// All sound of a file. Each link of a chained one is read as if it were a file of its own, and has
/// exactly the length that this would have. What goes wrong is thrown as a CodecResult.
class SoundFile {
  public:
    using Use = SoundDecoder::Use;
    SoundFile(std::u16string_view path, Use use);

    /// Links of one sampling rate always give that, so that they are converted as one recording.
    int rate() const { return static_cast<int>(properties_.decodedRate); }
    const AudioProperties& properties() const { return properties_; }
    /// Of the first link.
    std::u16string tag(const char* name) const { return first_->tag(name); }

    SoundDecoder::Sound read(std::span<ExactSample> into);
    /// Of the sample that comes next.
    std::uint64_t position() const { return position_; }
    void seek(std::uint64_t sample);

  private:
    struct Link {
        ByteRange bytes;
        std::uint64_t begin = 0;
    };
    /// Finds out what they are together.
    void measure(const std::vector<ByteRange>& links);
    SoundDecoder& decoder() { return later_ ? *later_ : *first_; }
    void open(std::size_t link);

    const std::u16string path_;
    Use use_;
    std::vector<Link> links_;
    AudioProperties properties_;
    std::size_t link_ = 0;
    std::uint64_t position_ = 0;
    std::optional<SoundDecoder> first_;
    /// Of the link that is read, unless that is the first.
    std::optional<SoundDecoder> later_;
};

}  // namespace tovan::codecs
