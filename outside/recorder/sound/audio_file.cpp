#include "outside/recorder/sound/audio_file.h"

#include <algorithm>
#include <cmath>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/sound/emphasis.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"

namespace tovan::recorder {

namespace {

/// No music comes near 24 dB over full scale, but a broken file may hold anything, also no number.
bool isSound(const ExactSample& sample) {
    constexpr float kLoudest = 16;
    return std::abs(sample.left) < kLoudest && std::abs(sample.right) < kLoudest;
}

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

AudioFile describe(const AudioReader& reader) {
    const AudioProperties& properties = reader.properties();
    return {reader.cdFrames(), static_cast<int>(properties.sampleRate),
            static_cast<int>(properties.channels)};
}

AudioPeaks findPeaks(AudioReader& reader, std::u16string_view path, Progress& progress) {
    progress.begin(Stage::reading, reader.cdFrames());
    std::vector<ExactSample> samples(std::size_t{kChunk} * kSamplesPerCdFrame);
    AudioPeaks peaks;
    Emphasis emphasis = Emphasis::applied();
    for (;;) {
        const auto count = reader.read(samples);
        if (!count) throw soundFailure(path);
        if (*count == 0) return peaks;
        for (const ExactSample& sample : std::span(samples).first(*count)) {
            if (!isSound(sample)) continue;
            const float level = std::max(std::abs(sample.left), std::abs(sample.right));
            peaks.plain = std::max(peaks.plain, double{level});
            peaks.emphasized = std::max(peaks.emphasized, emphasis.levelOf(sample));
        }
        progress.advance(*count / kSamplesPerCdFrame);
    }
}

}  // namespace tovan::recorder
