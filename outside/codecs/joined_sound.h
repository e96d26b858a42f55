#pragma once

#include <vector>

#include "outside/codecs/sound_file.h"

namespace tovan::codecs {

/// A file that is a part of a longer recording, at the rate of a CD: as if the recording were one
/// file, its converter keeps the clock of the whole and hears what lies around the part. Each file
/// counts with exactly the length that it tells, whatever is decoded of it, so none can take
/// anything from another.
class JoinedSound {
  public:
    /// `part` is opened for sound at its own rate. Seek before the first read.
    JoinedSound(SoundFile& part, PlaceInRecording place);

    std::uint64_t samples() const { return samples_; }
    SoundDecoder::Sound read(std::span<ExactSample> into);
    /// Reading goes on at that sample, and gives what it would give from the beginning on. Answers
    /// where the part must go on for that.
    [[nodiscard]] std::uint64_t seek(std::uint64_t sample);

  private:
    /// In samples of the part: more than any converter holds back.
    std::uint64_t heardAround() const { return part_.rate() / 20; }
    /// Puts what comes next into `ready_`.
    void convertMore();
    void convert(std::span<const ExactSample> sound);

    SoundFile& part_;
    PlaceInRecording place_;
    /// Where the part begins in the recording, at the rate of a CD.
    const std::uint64_t begin_;
    const std::uint64_t samples_;
    Converter converter_;
    std::uint64_t delivered_ = 0;
    std::vector<ExactSample> ready_;
    /// Beyond `ready_`, more is to be left out.
    std::size_t taken_ = 0;
    bool isReadyDamaged_ = false;
};

}  // namespace tovan::codecs
