#pragma once

#include <string_view>

#include "codec/audio.h"
#include "outside/recorder/base/origin.h"
#include "outside/recorder/base/progress.h"
#include "outside/recorder/values.h"

namespace tovan::recorder {

/// Opens a file that is to become a track. Throws why it can't.
AudioReader openSound(const AudioCodecs& codecs, std::u16string_view path,
                      AudioReader::For use = AudioReader::For::sound);
/// For a reader that has just failed.
Failure soundFailure(const Origin& origin);

/// `version` is from before it was opened.
AudioFile describe(const AudioProperties& sound, FileVersion version);

/// Decodes the whole file. A few broken samples, which nobody can hear as more than a click, say
/// nothing of how loud a song is.
AudioPeaks findPeaks(AudioReader& reader, std::u16string_view path, Progress& progress);

}  // namespace tovan::recorder
