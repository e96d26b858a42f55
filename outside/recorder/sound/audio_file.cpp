#include "outside/recorder/sound/audio_file.h"

#include <algorithm>
#include <cstdlib>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/sound/emphasis.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"

namespace tovan::recorder {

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
    std::vector<StereoSample> samples(std::size_t{kChunk} * kSamplesPerCdFrame);
    int loudest = 0;
    double emphasized = 0;
    Emphasis emphasis = Emphasis::applied();
    for (;;) {
        const auto count = reader.read(samples);
        if (!count) throw soundFailure(path);
        if (*count == 0) return {loudest / 32768.0, emphasized / 32768.0};
        for (const StereoSample& sample : std::span(samples).first(*count)) {
            loudest = std::max({loudest, std::abs(int{sample.left}), std::abs(int{sample.right})});
            emphasized = std::max(emphasized, emphasis.levelOf(sample));
        }
        progress.advance(*count / kSamplesPerCdFrame);
    }
}

}  // namespace tovan::recorder
