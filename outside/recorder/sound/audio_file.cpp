#include "outside/recorder/sound/audio_file.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <queue>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/sound/emphasis.h"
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
        plain_.take(level);
        emphasized_.take(emphasis_.levelOf(sample));
    }
    AudioPeaks peaks() const {
        if (plain_.peak() <= 1) return {plain_.peak(), emphasized_.peak()};
        return {plain_.lastingPeak(), emphasized_.lastingPeak()};
    }

  private:
    LoudestSamples plain_;
    LoudestSamples emphasized_;
    Emphasis emphasis_ = Emphasis::applied();
};

}  // namespace

Failure soundFailure(std::u16string_view path) {
    struct Reason {
        DWORD code;
        Result result;
    };
    static constexpr Reason kReasons[] = {
        {ERROR_FILE_NOT_FOUND, Result::fileMissing}, {ERROR_PATH_NOT_FOUND, Result::fileMissing},
        {ERROR_ACCESS_DENIED, Result::fileMissing},  {ERROR_FILE_ENCRYPTED, Result::fileProtected},
        {ERROR_NOT_SUPPORTED, Result::fileNotAudio}, {ERROR_INVALID_DATA, Result::fileDamaged},
    };
    const auto* const reason = std::ranges::find(kReasons, GetLastError(), &Reason::code);
    return Failure::whileReading(reason == std::end(kReasons) ? Result::readFailed : reason->result,
                                 toUtf8(path));
}

AudioReader openSound(const AudioCodecs& codecs, std::u16string_view path, AudioReader::For use) {
    AudioReader reader(codecs, path, use);
    if (!reader) throw soundFailure(path);
    if (reader.properties().samples == 0)
        throw Failure::whileReading(Result::fileNotAudio, toUtf8(path));
    return reader;
}

AudioFile describe(const AudioProperties& sound, FileVersion version) {
    return {sound.cdFrames(),
            static_cast<int>(sound.sampleRate),
            static_cast<int>(sound.channels),
            sound.coding,
            sound.isFloat,
            version};
}

AudioPeaks findPeaks(AudioReader& reader, std::u16string_view path, Progress& progress) {
    progress.begin(Stage::reading, reader.cdFrames());
    std::vector<ExactSample> samples(std::size_t{kChunk} * kSamplesPerCdFrame);
    PeakMeter all;
    PeakMeter sound;
    std::uint64_t soundCount = 0;
    std::uint64_t otherCount = 0;
    std::uint64_t sum = 0;
    for (;;) {
        const auto count = [&] {
            const DiskLook look(progress.looks(), toHostPath(path));
            return reader.read(samples);
        }();
        if (!count) throw soundFailure(path);
        if (*count == 0) {
            AudioPeaks peaks = otherCount < soundCount / 10 ? sound.peaks() : all.peaks();
            peaks.soundSum = sum;
            return peaks;
        }
        sum = XXH3_64bits_withSeed(samples.data(), *count * sizeof(ExactSample), sum);
        for (const ExactSample& sample : std::span(samples).first(*count)) {
            if (!std::isfinite(sample.left + sample.right)) continue;
            const float level = std::max(std::abs(sample.left), std::abs(sample.right));
            all.take(sample, level);
            if (level > kSilence) ++(level < kLoudest ? soundCount : otherCount);
            if (level < kLoudest) sound.take(sample, level);
        }
        progress.advance(*count / kSamplesPerCdFrame);
    }
}

}  // namespace tovan::recorder
