// The audio output over Qt Multimedia, which plays through PulseAudio or PipeWire. It is a library
// of its own, so that only those who play something wait for all that Qt loads for it.

#include <QAudioSink>
#include <QEventLoop>
#include <QMediaDevices>
#include <algorithm>
#include <array>

#include "platform/sound/audio_output.h"
#include "platform/system/modules.h"

namespace tovan {
namespace {

constexpr std::size_t kBufferValues =
    AudioOutput::kRate * AudioOutput::kLatencyMilliseconds / 1000 * AudioOutput::kChannels;

QAudioFormat cdFormat() {
    QAudioFormat format;
    format.setSampleRate(AudioOutput::kRate);
    format.setChannelCount(AudioOutput::kChannels);
    format.setSampleFormat(QAudioFormat::Int16);
    return format;
}

class SoundDevice final : public AudioOutput {
  public:
    explicit SoundDevice(const QAudioDevice& device) : sink_(device, cdFormat()) {
        sink_.setBufferSize(kBufferValues * sizeof(std::int16_t));
        stream_ = sink_.start();
    }

    /// An underrun is what every pause brings about.
    bool works() const {
        return stream_ && sink_.state() != QAudio::StoppedState &&
               (sink_.error() == QAudio::NoError || sink_.error() == QAudio::UnderrunError);
    }

    std::optional<std::size_t> write(std::span<const std::int16_t> values) override {
        events_.processEvents();
        if (!works()) return std::nullopt;
        // A stream that the server has ended answers with -1.
        const qsizetype free = sink_.bytesFree();
        if (free < 0) return std::nullopt;
        const std::size_t room = free / sizeof(std::int16_t) / kChannels * kChannels;
        const auto bytes = std::as_bytes(values.first(std::min(values.size(), room)));
        if (bytes.empty()) return 0;
        const qint64 taken = stream_->write(reinterpret_cast<const char*>(bytes.data()),
                                            static_cast<qint64>(bytes.size()));
        if (taken < 0) return std::nullopt;
        return taken / sizeof(std::int16_t);
    }

    // Qt does not tell what is still to be heard, so silence pushes it out.
    bool drain() override {
        static constexpr std::array<std::int16_t, kBufferValues> kSilence{};
        const auto taken = write(std::span(kSilence).subspan(silence_));
        return !taken || (silence_ += *taken) == kSilence.size();
    }

  private:
    /// Gives the thread what the sink's timers and signals need.
    QEventLoop events_;
    QAudioSink sink_;
    QIODevice* stream_ = nullptr;
    std::size_t silence_ = 0;
};

}  // namespace

MODULE_ENTRY AudioOutput* openSoundDevice() {
    const QAudioDevice device = QMediaDevices::defaultAudioOutput();
    if (device.isNull()) return nullptr;
    auto output = std::make_unique<SoundDevice>(device);
    return output->works() ? output.release() : nullptr;
}

}  // namespace tovan
