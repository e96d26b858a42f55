#pragma once

#include <map>
#include <stop_token>

#include "outside/recorder/data/file_stream.h"
#include "outside/recorder/data/file_tree.h"
#include "outside/recorder/data/iso_library.h"

namespace tovan::recorder {

/// Files of an earlier session, by those that have taken their places.
using ReplacedFiles = std::map<IsoNode*, IsoNodePointer>;

/// Puts the files of a tree into an image of the ISO library, in place of those that it has from an
/// earlier session. `files` learns what will be read, and must outlive the image. Throws
/// `fileMissing` when the disk of a file is gone, and `cancelled` on a request to stop.
ReplacedFiles addTree(IsoImage* image, const FileTree& tree, SourceFiles& files,
                      bool timeOfRecording, const std::stop_token& stop);

}  // namespace tovan::recorder
