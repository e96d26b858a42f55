// The audio output over libpulse, which PulseAudio and PipeWire both serve. It is a library of its
// own, so that only those who play something wait for all that libpulse loads.

#include <pulse/pulseaudio.h>

#include <algorithm>
#include <chrono>

#include "platform/base/owned.h"
#include "platform/base/text.h"
#include "platform/resources/standard_texts.h"
#include "platform/sound/audio_output.h"
#include "platform/system/modules.h"

namespace tovan {
namespace {

using namespace std::chrono_literals;

constexpr pa_sample_spec kFormat{PA_SAMPLE_S16NE, AudioOutput::kRate, AudioOutput::kChannels};
// 2 channels of 2 bytes make 4 bytes.
constexpr std::uint32_t kPairBytes = AudioOutput::kChannels * sizeof(std::int16_t);
// 44100 * 80 / 1000 is 3528 pairs, or 14112 bytes. Multiplying first keeps the division exact.
constexpr std::uint32_t kBufferBytes =
    AudioOutput::kRate * AudioOutput::kLatencyMilliseconds / 1000 * kPairBytes;
// All bits set, by which libpulse means that the server chooses.
constexpr std::uint32_t kServersChoice = -1;
// Holds for each wait by itself, so open() may take twice as long.
constexpr auto kLongestConnecting = 3s;

// The context must be disconnected before its last reference is given up.
void closeContext(pa_context* context) {
    pa_context_disconnect(context);
    pa_context_unref(context);
}

/// Each has a connection of its own, so it doesn't matter when the server was started.
class SoundDevice final : public AudioOutput {
  public:
    bool open() { return connect() && openStream(); }

    std::optional<std::size_t> write(std::span<const std::int16_t> values) override {
        // Takes in the server's latest requests, so that the room is up to date, and makes sure
        // that the stream is ready to be asked for it.
        if (!poll()) return std::nullopt;
        const std::size_t room = pa_stream_writable_size(stream_.get());
        // Rounds down to whole pairs: room for 1002 bytes takes 1000, which is 500 values.
        const std::size_t bytes = std::min(values.size_bytes(), room) / kPairBytes * kPairBytes;
        // A full buffer is no failure; the caller tries again later.
        if (bytes == 0) return 0;
        // An earlier drain doesn't cover the new values, so the next drain() has to ask again.
        draining_.reset();
        // Without a function to free the data libpulse copies it, and the caller may reuse its
        // buffer. The poll() after it sends the values, since nothing else runs the loop.
        if (pa_stream_write(stream_.get(), values.data(), bytes, nullptr, 0, PA_SEEK_RELATIVE) <
                0 ||
            !poll()) {
            return std::nullopt;
        }
        return bytes / sizeof(std::int16_t);
    }

    // The first call starts the draining and later ones look whether it is still running. It also
    // answers true when draining can't start or the stream has ended, so that a caller who polls
    // doesn't do so for ever.
    bool drain() override {
        if (!draining_) draining_.reset(pa_stream_drain(stream_.get(), nullptr, nullptr));
        return !draining_ || !poll() ||
               pa_operation_get_state(draining_.get()) != PA_OPERATION_RUNNING;
    }

  private:
    bool connect() {
        if (!loop_) return false;
        const std::string name = toUtf8(standardText(StandardText::applicationTitle));
        const Owned<pa_proplist, pa_proplist_free> about(pa_proplist_new());
        pa_proplist_sets(about.get(), PA_PROP_APPLICATION_ICON_NAME, name.c_str());
        pa_proplist_sets(about.get(), PA_PROP_MEDIA_ROLE, "music");
        context_.reset(pa_context_new_with_proplist(pa_mainloop_get_api(loop_.get()), name.c_str(),
                                                    about.get()));
        if (!context_ ||
            pa_context_connect(context_.get(), nullptr, PA_CONTEXT_NOFLAGS, nullptr) < 0) {
            return false;
        }
        // The call above only begins to connect; the loop has to run until the server has
        // answered.
        return comesTo([this] { return pa_context_get_state(context_.get()) == PA_CONTEXT_READY; });
    }

    bool openStream() {
        const std::string name = toUtf8(standardText(StandardText::applicationTitle));
        stream_.reset(pa_stream_new(context_.get(), name.c_str(), &kFormat, nullptr));
        const pa_buffer_attr buffer{.maxlength = kServersChoice,
                                    .tlength = kBufferBytes,
                                    .prebuf = kServersChoice,
                                    .minreq = kServersChoice,
                                    .fragsize = kServersChoice};
        if (!stream_ || pa_stream_connect_playback(stream_.get(), nullptr, &buffer,
                                                   PA_STREAM_NOFLAGS, nullptr, nullptr) < 0) {
            return false;
        }
        const auto state = [this] { return pa_stream_get_state(stream_.get()); };
        // A stream can fail while its connection stays good, which comesTo() wouldn't notice. So
        // it waits for the end of the creating, whichever way that goes, and then looks at the
        // outcome.
        return comesTo([&] { return state() != PA_STREAM_CREATING; }) && state() == PA_STREAM_READY;
    }

    /// False when the connection fails first, or the server doesn't answer.
    bool comesTo(const std::function<bool()>& holds) {
        const auto deadline = std::chrono::steady_clock::now() + kLongestConnecting;
        while (!holds()) {
            const auto left = std::chrono::duration_cast<std::chrono::microseconds>(
                deadline - std::chrono::steady_clock::now());
            // The time is checked first because a negative timeout would make the loop wait
            // without limit. Prepare, poll and dispatch are called one by one, as
            // pa_mainloop_iterate() can't be given a timeout.
            if (left <= 0us || !PA_CONTEXT_IS_GOOD(pa_context_get_state(context_.get())) ||
                pa_mainloop_prepare(loop_.get(), static_cast<int>(left.count())) < 0 ||
                pa_mainloop_poll(loop_.get()) < 0 || pa_mainloop_dispatch(loop_.get()) < 0) {
                return false;
            }
        }
        return true;
    }

    /// Sends and receives what is due. False when the stream has ended.
    bool poll() {
        // Without blocking, it goes on until a round finds nothing to do or fails.
        while (pa_mainloop_iterate(loop_.get(), false, nullptr) > 0) {
        }
        return pa_stream_get_state(stream_.get()) == PA_STREAM_READY;
    }

    // Members are destroyed from the last to the first, so the loop outlives the context, stream
    // and operation that depend on it.
    const Owned<pa_mainloop, pa_mainloop_free> loop_{pa_mainloop_new()};
    Owned<pa_context, closeContext> context_;
    Owned<pa_stream, pa_stream_unref> stream_;
    Owned<pa_operation, pa_operation_unref> draining_;
};

}  // namespace

MODULE_ENTRY AudioOutput* openSoundDevice() {
    auto output = std::make_unique<SoundDevice>();
    // The caller becomes the owner. After a failure the unique_ptr closes whatever had been
    // opened.
    return output->open() ? output.release() : nullptr;
}

}  // namespace tovan
