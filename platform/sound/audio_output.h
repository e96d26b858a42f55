#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>

namespace tovan {

/// A stream to the desktop's sound device: 44.1 kHz, 16 bits, left and right in turns. It holds so
/// little that whatever is written is heard at once; to pause is to stop writing. It belongs to
/// the thread that opened it, and no call waits.
class AudioOutput {
  public:
    static constexpr int kRate = 44100;
    static constexpr int kChannels = 2;
    static constexpr int kLatencyMilliseconds = 80;

    virtual ~AudioOutput() = default;

    /// How many of the values it had room for, in whole pairs. Nothing when the device has gone.
    virtual std::optional<std::size_t> write(std::span<const std::int16_t> values) = 0;
    /// Polled at the end, until all that was written has been heard.
    virtual bool drain() = 0;
};

/// Null when there is no sound device.
std::unique_ptr<AudioOutput> openAudioOutput();

using AudioDevice = std::function<std::unique_ptr<AudioOutput>()>;
/// Takes the place of the desktop's device, for tests; an empty one ends that.
void setAudioDevice(AudioDevice device);

}  // namespace tovan
