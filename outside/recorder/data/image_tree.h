#pragma once

#include <stop_token>

#include "outside/recorder/data/file_stream.h"
#include "outside/recorder/data/file_tree.h"
#include "outside/recorder/data/iso_library.h"

namespace tovan::recorder {

/// Puts the files of a tree into an image of the ISO library, in place of those that it has from an
/// earlier session. `files` learns what will be read, and must outlive the image. Throws
/// `fileMissing` when the disk of a file is gone, and `cancelled` on a request to stop.
void addTree(IsoImage* image, const FileTree& tree, SourceFiles& files, bool timeOfRecording,
             const std::stop_token& stop);

}  // namespace tovan::recorder
