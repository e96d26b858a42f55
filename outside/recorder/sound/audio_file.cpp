#include "outside/recorder/sound/audio_file.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <queue>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/sound/emphasis.h"
#include "outside/recorder/sound/loudness.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan::recorder {

namespace {

/// No music comes near 24 dB over full scale. Where much of a song does, it has another scale; else
/// those samples are broken.
constexpr float kLoudest = 16;
/// Below the last bit of any music. It says nothing about the scale.
constexpr float kSilence = 1.F / (1 << 24);

class LoudestSamples {
  public:
    void take(double level) {
        peak_ = std::max(peak_, level);
        if (level <= 1 || (isLasting() && level <= beyond_.top())) return;
        if (isLasting()) beyond_.pop();
        beyond_.push(level);
    }
    double peak() const { return peak_; }
    /// What a damaged packet or a pop has beyond full scale is no music.
    double lastingPeak() const { return isLasting() ? beyond_.top() : std::min(peak_, 1.0); }

  private:
    static constexpr std::size_t kClick = kSamplesPerSecond / 50;
    bool isLasting() const { return beyond_.size() > kClick; }

    double peak_ = 0;
    /// The loudest beyond full scale, with the least of them on top.
    std::priority_queue<double, std::vector<double>, std::greater<>> beyond_;
};

class PeakMeter {
  public:
    void take(const ExactSample& sample, float level) {
        const double emphasized = emphasis_.levelOf(sample);
        plain_.take(level);
        emphasized_.take(emphasized);
        loudness_.take(sample, level, emphasized);
    }
    /// A broken sample, which only takes its time.
    void pass() { loudness_.take({}, 0, 0); }
    AudioPeaks peaks() && {
        AudioPeaks peaks{plain_.peak(), emphasized_.peak()};
        if (plain_.peak() > 1) peaks = {plain_.lastingPeak(), emphasized_.lastingPeak()};
        peaks.moments = std::move(loudness_).moments();
        return peaks;
    }

  private:
    LoudestSamples plain_;
    LoudestSamples emphasized_;
    Emphasis emphasis_ = Emphasis::applied();
    LoudnessMeter loudness_;
};

/// Where some samples are beyond all music, only the whole file tells whether those are broken or
/// it has another scale.
class SoundMeter {
  public:
    void take(const ExactSample& sample) {
        const float level = std::max(std::abs(sample.left), std::abs(sample.right));
        const bool isNumber = std::isfinite(sample.left + sample.right);
        const bool isSound = isNumber && level < kLoudest;
        if (isNumber && !isSound && !all_) all_ = sound_;
        if (all_) isNumber ? all_->take(sample, level) : all_->pass();
        isSound ? sound_.take(sample, level) : sound_.pass();
        if (isNumber && level > kSilence) ++(isSound ? soundCount_ : otherCount_);
    }
    AudioPeaks peaks() && {
        return std::move(all_ && otherCount_ >= soundCount_ / 10 ? *all_ : sound_).peaks();
    }

  private:
    PeakMeter sound_;
    std::optional<PeakMeter> all_;
    std::uint64_t soundCount_ = 0;
    std::uint64_t otherCount_ = 0;
};

}  // namespace

Failure soundFailure(const Origin& origin) {
    return readingFailure(origin, resultAfter(GetLastError()));
}

AudioReader openSound(const AudioCodecs& codecs, std::u16string_view path, AudioReader::For use) {
    AudioReader reader(codecs, path, use);
    if (!reader) {
        const Result told = resultAfter(GetLastError());
        throw readingFailure(originOf(findHostPath(path)), told);
    }
    if (reader.properties().samples == 0)
        throw Failure::whileReading(Result::fileNotAudio, toUtf8(path));
    return reader;
}

AudioFile describe(const AudioProperties& sound, FileVersion version) {
    return {sound.cdFrames(), static_cast<int>(sound.sampleRate), static_cast<int>(sound.channels),
            sound.isFloat, version};
}

AudioPeaks findPeaks(AudioReader& reader, std::u16string_view path, Progress& progress) {
    const Origin origin = originOf(findHostPath(path));
    progress.begin(Stage::reading, reader.cdFrames());
    std::vector<ExactSample> samples(std::size_t{kChunk} * kSamplesPerCdFrame);
    SoundMeter meter;
    std::uint64_t sum = 0;
    std::uint64_t length = 0;
    for (;;) {
        const auto count = [&] {
            const DiskLook look(progress.looks(), origin.file.native());
            return reader.read(samples);
        }();
        if (!count) throw soundFailure(origin);
        if (*count == 0) {
            AudioPeaks peaks = std::move(meter).peaks();
            peaks.soundSum = sum;
            peaks.samples = length;
            return peaks;
        }
        sum = XXH3_64bits_withSeed(samples.data(), *count * sizeof(ExactSample), sum);
        for (const ExactSample& sample : std::span(samples).first(*count)) meter.take(sample);
        length += *count;
        progress.advance(*count / kSamplesPerCdFrame);
    }
}

}  // namespace tovan::recorder
