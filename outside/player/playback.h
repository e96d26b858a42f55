#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

#include "outside/player/sound.h"
#include "platform/base/hresult.h"

namespace tovan {
class AudioOutput;
}

namespace tovan::player {

/// One file or track on its way to the sound device. One thread decodes ahead, so that a drive
/// which hesitates is not heard; another feeds the device.
class Playback {
  public:
    /// Called on those threads. `ended` comes once: with S_OK when all has been heard.
    struct Reports {
        std::function<void(SoundInfo)> opened;
        std::function<void()> heard;
        std::function<void(HRESULT)> ended;
    };

    Playback(std::u16string url, std::uint64_t start, double gain, Reports reports);
    /// Waits until the file or the track is free.
    ~Playback() = default;

    /// Asks for the end. Whether the file or the track is free within that time: a disk that sleeps
    /// keeps it, and so does a damaged one.
    bool stop(std::chrono::milliseconds timeout);
    /// Then nobody waits for the disk, not even the end of the program.
    static void leave(std::unique_ptr<Playback> stopped);
    void setPaused(bool paused);
    /// 1 leaves the samples as they are.
    void setGain(double gain);
    void seek(std::uint64_t sample);
    std::uint64_t position() const;

  private:
    void decode(const std::stop_token& stop, std::u16string_view url);
    void tellOpened(const std::stop_token& stop, const SoundInfo& info);
    void decodeAhead(const std::stop_token& stop, Sound& sound);
    /// Nothing when it was stopped.
    std::optional<HRESULT> feed(const std::stop_token& stop);
    /// How many samples the device has taken; nothing when it has gone.
    std::optional<std::size_t> write(AudioOutput& output);

    const Reports reports_;

    mutable std::mutex changing_;
    std::condition_variable_any changed_;
    std::deque<StereoSample> ahead_;
    /// Of the first of them.
    std::uint64_t position_;
    /// The decoder has yet to go there.
    bool seeking_;
    /// Once nothing more is to be decoded.
    std::optional<HRESULT> decoded_;
    double gain_;
    bool paused_ = false;
    /// The file or the track is closed.
    bool isFree_ = false;

    std::jthread decoder_;
    std::jthread feeder_;
};

}  // namespace tovan::player
