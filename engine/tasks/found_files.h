#pragma once

#include "engine/disclib/file_list.h"
#include "engine/disclib/file_scan.h"

namespace tovan::engine {

/// Puts what a scan has found on a disc: into the folders where it was found, and those perhaps
/// into one for each category. Every file gets a place of its own, numbered if need be, or is left
/// out with a word.
///
/// What its user has taken out of a category's folder that is still there does not come back with a
/// further scan. That is returned. Who has removed the whole folder gets all of it again.
std::vector<IFileSourcesQv::NotAdded> addFound(const FileScan& scan, ScanFlagType layout,
                                               FileList& files);

}  // namespace tovan::engine
