#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/data/file_tree.h"
#include "outside/recorder/data/iso_library.h"

/// Multi-session: reads the ISO 9660 tree of an earlier session, with Rock Ridge or Joliet names.
namespace tovan::recorder {

/// The files of a session, as the library knows them. `reader` must outlive the image. Throws
/// `importFailed`.
IsoImagePointer importSession(DiscReader& reader, const Track& session);

/// Adds to the tree what an imported session shows.
void fillTree(IsoImage* image, FileTree& tree);

/// Whether a file of an imported session has a block from `first` on and before `end`.
bool hasFileIn(IsoImage* image, std::uint32_t first, std::uint32_t end);

}  // namespace tovan::recorder
