/*
 * Plays one sound with two threads that share a queue of samples under one mutex. The decoder
 * opens the sound, reports it and keeps the queue filled; the feeder scales samples, hands them to
 * the device and moves the position on. Seeking empties the queue and sends the decoder elsewhere,
 * and each change of state that a thread may wait for is signalled through one condition variable.
 */
#include "outside/player/playback.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "outside/player/audio_player.h"
#include "platform/base/com_error.h"
#include "platform/sound/audio_output.h"
#include "platform/system/lone_threads.h"

namespace tovan::player {
namespace {

// Samples go to the device without resampling, so both rates must agree.
static_assert(AudioOutput::kRate == kSamplesPerSecond);

// Checked before a piece is read, so the queue can exceed this by almost one piece.
constexpr std::size_t kReadAhead = 3 * kSamplesPerSecond;
constexpr std::size_t kPiece = 8 * kSamplesPerCdFrame;
constexpr std::chrono::milliseconds kPollInterval(8);

}  // namespace

// The threads are the last members: they start when all the state is ready, and are joined before
// it is destroyed.
Playback::Playback(std::u16string url, std::uint64_t start, double gain, Reports reports)
    : reports_(std::move(reports)),
      position_(start),
      seeking_(start != 0),
      gain_(gain),
      decoder_([this, url = std::move(url)](const std::stop_token& stop) { decode(stop, url); }),
      feeder_([this](const std::stop_token& stop) {
          if (const auto result = feed(stop)) reports_.ended(*result);
      }) {}

bool Playback::stop(std::chrono::milliseconds timeout) {
    decoder_.request_stop();
    feeder_.request_stop();
    std::unique_lock lock(changing_);
    // Only the decoder sets this, after closing the sound. The feeder may still be running.
    return changed_.wait_for(lock, timeout, [this] { return isFree_; });
}

void Playback::leave(std::unique_ptr<Playback> stopped) {
    // Needs an earlier stop(), or this would wait for the playback to end. Afterwards the feeder
    // reports nothing more; the decoder is joined on the thread left alone.
    stopped->feeder_.join();
    leaveAlone(std::jthread([waiting = std::move(stopped)] {}));
}

void Playback::setPaused(bool paused) {
    const std::scoped_lock lock(changing_);
    paused_ = paused;
    changed_.notify_all();
}

void Playback::setGain(double gain) {
    const std::scoped_lock lock(changing_);
    gain_ = gain;
}

void Playback::seek(std::uint64_t sample) {
    const std::scoped_lock lock(changing_);
    // After a failure the decoder has closed the sound and ended, so nobody could carry out the
    // seek. After a normal end it still waits, and clearing the result sets it going again.
    if (decoded_ && FAILED(*decoded_)) return;
    ahead_.clear();
    position_ = sample;
    seeking_ = true;
    decoded_.reset();
    changed_.notify_all();
}

std::uint64_t Playback::position() const {
    const std::scoped_lock lock(changing_);
    // The next sample to give to the device, so slightly ahead of what is heard.
    return position_;
}

void Playback::decode(const std::stop_token& stop, std::u16string_view url) {
    const HRESULT result = resultOf([&] {
        const std::unique_ptr<Sound> sound = openSound(url);
        tellOpened(stop, sound->info());
        decodeAhead(stop, *sound);
    });
    // The sound has been destroyed with the lambda above, so the file is closed before it is
    // called free.
    const std::scoped_lock lock(changing_);
    if (FAILED(result)) decoded_ = result;
    isFree_ = true;
    changed_.notify_all();
}

void Playback::tellOpened(const std::stop_token& stop, const SoundInfo& info) {
    // Whoever has stopped it may be gone when the disk answers.
    const std::scoped_lock lock(changing_);
    // Called with the mutex held, as is heard: neither may call back into a method that locks it.
    // Once stop() has returned, opened can no longer come.
    if (!stop.stop_requested()) reports_.opened(info);
}

void Playback::decodeAhead(const std::stop_token& stop, Sound& sound) {
    std::vector<StereoSample> piece(kPiece);
    const auto isWanted = [this] { return !decoded_ && ahead_.size() < kReadAhead; };
    std::unique_lock lock(changing_);
    while (changed_.wait(lock, stop, isWanted) && !stop.stop_requested()) {
        const bool seeks = std::exchange(seeking_, false);
        const std::uint64_t from = position_;
        // Seeking and reading may take long, so the feeder must be able to go on meanwhile.
        lock.unlock();
        if (seeks) sound.seek(from);
        const std::size_t count = sound.read(piece);
        lock.lock();
        // A seek came during the read: this piece is from the old place and is dropped.
        if (seeking_) continue;
        ahead_.insert(ahead_.end(), piece.begin(), piece.begin() + std::ptrdiff_t(count));
        // The end of the sound does not end the thread, as a later seek may need it.
        if (count == 0) decoded_ = S_OK;
        changed_.notify_all();
    }
}

std::optional<HRESULT> Playback::feed(const std::stop_token& stop) {
    const std::unique_ptr<AudioOutput> output = openAudioOutput();
    if (!output) return play_error::kNoSoundDevice;

    const auto hasWork = [this] { return !paused_ && (decoded_ || !ahead_.empty()); };
    bool heard = false;
    std::unique_lock lock(changing_);
    while (changed_.wait(lock, stop, hasWork) && !stop.stop_requested()) {
        // An empty queue here means that decoding is over. What was decoded before a failure is
        // therefore still played before the failure is reported.
        if (ahead_.empty() && (!heard || output->drain())) return decoded_;
        const auto taken = write(*output);
        if (!taken) return play_error::kNoSoundDevice;
        if (*taken == 0) {
            // The device is full. The condition is never true, so this lasts the whole interval
            // unless stopped, and releases the mutex meanwhile.
            changed_.wait_for(lock, stop, kPollInterval, [] { return false; });
        } else if (!std::exchange(heard, true)) {
            reports_.heard();
        }
    }
    return std::nullopt;
}

// The caller holds the mutex.
std::optional<std::size_t> Playback::write(AudioOutput& output) {
    const auto scaled = [this](std::int16_t value) {
        // Gains from 0 to 1 keep the result in range. At 0.5, 1001 becomes 500.5 and is rounded to
        // 500 in the default rounding mode.
        return static_cast<std::int16_t>(std::lrint(value * gain_));
    };
    std::vector<std::int16_t> values;
    for (std::size_t i = 0; i < std::min(ahead_.size(), kPiece); ++i) {
        values.insert(values.end(), {scaled(ahead_[i].left), scaled(ahead_[i].right)});
    }
    const auto taken = output.write(values);
    if (!taken) return std::nullopt;
    // The device counts single values, the queue whole samples: with two channels, 300 values are
    // 150 samples. What was not taken stays queued and is scaled anew next time.
    const std::size_t count = *taken / AudioOutput::kChannels;
    ahead_.erase(ahead_.begin(), ahead_.begin() + std::ptrdiff_t(count));
    position_ += count;
    changed_.notify_all();
    return count;
}

}  // namespace tovan::player
