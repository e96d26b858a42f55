#pragma once

#include <memory>
#include <optional>

#include "codec/audio.h"
#include "outside/recorder/drives/drive.h"

namespace tovan::recorder {

/// Saves the sound of a track, from 1, to a file. Nothing remains of one that is not finished. A
/// track that must have a length has exactly that, or fails.
void saveTrack(const std::shared_ptr<Drive>& drive, int number, std::optional<std::uint32_t> length,
               std::u16string_view path, EncoderChoice choice, const AudioTags& tags,
               Progress& progress);

}  // namespace tovan::recorder
