#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <stop_token>
#include <string>
#include <vector>

#include "outside/recorder/disc.h"

namespace tovan::recorder {

/// Reads the sound of one CD without gaps, and again where the unit slipped.
class SoundReader {
  public:
    /// Throws a Failure when the unit does not give out sound.
    SoundReader(const std::string& device, std::vector<Track> tracks);
    ~SoundReader();

    /// Blocks outside the audio tracks and their pauses are refused. Fails soon after a stop is
    /// requested, as if the sound were damaged.
    void read(std::uint32_t block, std::span<std::byte> into, const std::stop_token& stop);

  private:
    struct Parts;

    void seek(std::uint32_t block);

    const std::vector<Track> tracks_;
    std::unique_ptr<Parts> parts_;
};

}  // namespace tovan::recorder
