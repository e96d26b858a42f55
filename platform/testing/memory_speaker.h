/*
 * Gives the program an audio output without hardware, which records what it accepts and lets it
 * run out by the clock. Each stream counts the values that are still to be played, while all
 * streams append to one record, which the test reads under the same lock. Streams refer back to
 * the speaker, so it has to outlive them.
 */
#pragma once

#include <algorithm>
#include <atomic>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/base/time.h"
#include "platform/sound/audio_output.h"

namespace tovan {

/// The sound device for as long as it lives. It plays as fast as GetTickCount() goes, and keeps all
/// that it was given.
class MemorySpeaker {
  public:
    MemorySpeaker() {
        setAudioDevice([this] { return pluggedIn ? std::make_unique<Stream>(*this) : nullptr; });
    }
    ~MemorySpeaker() { setAudioDevice({}); }

    /// Pairs of left and right since the last take().
    std::size_t count() const {
        const std::scoped_lock lock(changing_);
        return heard_.size() / AudioOutput::kChannels;
    }
    std::vector<std::int16_t> take() {
        const std::scoped_lock lock(changing_);
        return std::exchange(heard_, {});
    }

    std::atomic<bool> pluggedIn = true;

  private:
    class Stream final : public AudioOutput {
      public:
        explicit Stream(MemorySpeaker& speaker) : speaker_(speaker) {}

        std::optional<std::size_t> write(std::span<const std::int16_t> values) override {
            if (!speaker_.pluggedIn) return std::nullopt;
            playOn();
            // Takes only what fits into the latency, possibly nothing, so the caller has to offer
            // the rest again. As held_ never exceeds that limit, the subtraction cannot wrap.
            values = values.first(std::min(values.size(), valuesIn(kLatencyMilliseconds) - held_));
            held_ += values.size();
            const std::scoped_lock lock(speaker_.changing_);
            speaker_.heard_.insert(speaker_.heard_.end(), values.begin(), values.end());
            return values.size();
        }
        bool drain() override {
            playOn();
            return held_ == 0;
        }

      private:
        static std::size_t valuesIn(std::size_t milliseconds) {
            // Divides before it multiplies by the channels, so the result is whole pairs: at a
            // rate of 48000, 10 ms are 480 pairs or 960 values.
            return kRate * milliseconds / 1000 * kChannels;
        }
        void playOn() {
            const DWORD now = GetTickCount();
            // More time may have passed than there was sound, so no more than held_ is taken off.
            // The difference of ticks stays right when the counter wraps.
            held_ -= std::min(held_, valuesIn(now - std::exchange(then_, now)));
        }

        MemorySpeaker& speaker_;
        std::size_t held_ = 0;
        DWORD then_ = GetTickCount();
    };

    mutable std::mutex changing_;
    std::vector<std::int16_t> heard_;
};

}  // namespace tovan
