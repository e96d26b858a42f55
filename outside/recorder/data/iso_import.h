#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/data/file_tree.h"
#include "outside/recorder/data/iso_library.h"

namespace tovan::recorder {

/// The files of a session, as the library knows them. `reader` must outlive the image. Throws
/// `importFailed`.
IsoImagePointer importSession(DiscReader& reader, const Track& session);

/// Adds to the tree what an imported session shows.
void fillTree(IsoImage* image, FileTree& tree);

}  // namespace tovan::recorder
