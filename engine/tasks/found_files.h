#pragma once

#include "engine/disclib/file_list.h"
#include "engine/disclib/file_scan.h"

namespace tovan::engine {

/// Puts what a scan has found on a disc: into a folder for each category, or into the folders where
/// it was found. Every file gets a place of its own, numbered if need be.
void addFound(const FileScan& scan, ScanFlagType layout, FileList& files);

}  // namespace tovan::engine
