#pragma once

#include <functional>
#include <string>

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/base/failure.h"
#include "outside/recorder/data/broken_files.h"
#include "outside/recorder/data/file_tree.h"
#include "outside/recorder/data/iso_library.h"

/// Multi-session: reads the ISO 9660 tree of an earlier session, with Rock Ridge or Joliet names.
namespace tovan::recorder {

/// Folders that lie within each other without end, or that share what they hold, so that a small
/// image would become millions of files.
struct EndlessFolders : Failure {
    EndlessFolders() : Failure(Result::importFailed, "folders without end") {}
};

/// The files of a session, as the library knows them. `reader` must outlive the image. Throws
/// `importFailed`.
IsoImagePointer importSession(DiscReader& reader, const Track& session);

/// Adds to the tree what an imported session shows, without broken files. The folders of one that
/// was stopped also tell of files that are not on the disc, or only in part: those are left out.
void fillTree(IsoImage* image, const Disc& disc, const BrokenFiles& broken, FileTree& tree);

/// Calls `visit` with each node of an image and its path; folders come before what they hold.
void visitNodes(IsoImage* image, const std::function<void(IsoNode*, const std::string&)>& visit);

/// The blocks from `first` on and before `end`.
struct Extent {
    std::uint64_t first = 0;
    std::uint64_t end = 0;
};
/// Where the files of an imported session lie.
std::vector<Extent> fileExtents(IsoImage* image);

}  // namespace tovan::recorder
