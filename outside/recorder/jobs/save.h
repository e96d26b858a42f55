#pragma once

#include <filesystem>
#include <memory>

#include "outside/recorder/drives/drive.h"

namespace tovan::recorder {

/// Writes a recording to an image, which then stands for a disc of the given kind. A file of that
/// name is replaced once the new one is whole.
void saveImage(Recording recording, const Disc& medium, const std::filesystem::path& path,
               ImageType type, Progress& progress);

/// Saves what is on the disc in a unit.
void saveDisc(const std::shared_ptr<Drive>& drive, const std::filesystem::path& path,
              ImageType type, Progress& progress);

}  // namespace tovan::recorder
