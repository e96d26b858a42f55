#pragma once

#include <memory>
#include <optional>

#include "outside/recorder/drives/drive.h"
#include "outside/recorder/track_file.h"

namespace tovan::recorder {

/// Saves the sound of a track, from 1, to a file. Nothing remains of one that is not finished, and
/// `progress` has the path of one that is. A track that must have a length has exactly that, or
/// fails.
void saveTrack(const std::shared_ptr<Drive>& drive, int number, std::optional<std::uint32_t> length,
               const TrackFile& file, Progress& progress);

}  // namespace tovan::recorder
