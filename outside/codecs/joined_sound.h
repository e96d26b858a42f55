#pragma once

#include <vector>

#include "outside/codecs/sound_decoder.h"

namespace tovan::codecs {

/// A file that is a part of a longer recording, at the rate of a CD: as if the recording were one
/// file, its converter keeps the clock of the whole and hears what lies around the part. Each file
/// counts with exactly the length that it tells, whatever is decoded of it, so none can take
/// anything from another.
class JoinedSound {
  public:
    /// `part` is opened for sound at its own rate, and has not been read.
    JoinedSound(SoundDecoder& part, PlaceInRecording place);

    std::uint64_t samples() const { return samples_; }
    SoundDecoder::Sound read(std::span<ExactSample> into);

  private:
    /// Puts what comes next into `ready_`, and answers whether it is damaged.
    bool convertMore();
    void convert(std::span<const ExactSample> sound);

    SoundDecoder& part_;
    /// What the converter hears behind the end.
    std::vector<ExactSample> after_;
    Converter converter_;
    std::uint64_t samples_ = 0;
    std::uint64_t delivered_ = 0;
    std::vector<ExactSample> ready_;
    /// Beyond `ready_`, more is to be left out.
    std::size_t taken_ = 0;
};

}  // namespace tovan::codecs
