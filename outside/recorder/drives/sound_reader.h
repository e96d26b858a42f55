#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <stop_token>
#include <vector>

#include "outside/recorder/disc.h"

namespace tovan::recorder {

/// Reads the sound of one CD. What a unit makes up for a scratch differs from time to time, so it
/// counts only once two readings agree.
class SoundReader {
  public:
    /// Sends one command. Throws a Failure.
    using ReadRun = std::function<void(std::uint32_t block, std::span<std::byte> into)>;

    /// A block is what the unit gives for it. Only old units are known to slip, which begin a
    /// command some samples beside its block; what they give is moved to where it belongs.
    SoundReader(ReadRun readRun, std::vector<Track> tracks, bool slips);

    /// Blocks outside the audio tracks and their pauses are refused. Fails soon after a stop is
    /// requested, as if the sound were damaged.
    void read(std::uint32_t block, std::span<std::byte> into, const std::stop_token& stop);

  private:
    using Sound = std::vector<std::byte>;

    std::uint32_t end() const;
    std::uint32_t endOfSoundAt(std::uint32_t block) const;
    void readOn(std::uint32_t wanted, const std::stop_token& stop);
    void append(std::span<const std::byte> sound);
    /// Where the unit may have slipped, by what is known of the beginning.
    Sound placed(const Sound& reading, std::span<const std::byte> known) const;
    Sound readOnce(std::uint32_t block, std::uint32_t end, std::uint32_t run,
                   const std::stop_token& stop) const;

    const ReadRun readRun_;
    const std::vector<Track> tracks_;
    const bool slips_;
    /// What was read last, from this block on.
    std::uint32_t first_ = 0;
    Sound sound_;
};

}  // namespace tovan::recorder
