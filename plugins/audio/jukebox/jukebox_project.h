#pragma once

#include <span>

#include "plugins/audio/core/tracks/track.h"
#include "plugins/audio/project/audio_project_file.h"

/// A jukebox disc as a project: for each file and folder its source and its path on the disc, depth
/// first. A folder that exists only on the disc has no source.
namespace tovan::brantor {

/// All that the rows know. Those that are folders have what the disc holds in them as their
/// `contents`.
AudioProjectFile writeJukebox(std::span<const Track> rows);
/// The rows. A folder holds what it did when the project was saved; findMovedFiles() tells what it
/// has by now.
std::vector<Track> readJukebox(const AudioProjectFile& file);

}  // namespace tovan::brantor
