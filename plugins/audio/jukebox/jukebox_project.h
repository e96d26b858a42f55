#pragma once

#include <span>

#include "plugins/audio/core/tracks/track.h"
#include "plugins/audio/project/audio_project_file.h"

/// A jukebox disc as a project: for each file and folder its source and its path on the disc, depth
/// first. A folder that exists only on the disc has no source.
namespace tovan::brantor {

AudioProjectFile writeJukebox(std::span<const Track::Content> everything);
/// Adds what the user has chosen of these rows, which the disc does not know.
void addChoices(std::span<const Track> rows, AudioProjectFile& project);
/// The rows. A folder holds what it did when the project was saved; findMovedFiles() tells what it
/// has by now.
std::vector<Track> readJukebox(const AudioProjectFile& file);

}  // namespace tovan::brantor
