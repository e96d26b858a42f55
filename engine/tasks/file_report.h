#pragma once

#include <string>

#include "engine/disclib/file_list.h"

namespace tovan::engine {

/// A page for browsers, in UTF-8, that lists what is on a disc: folder by folder, each file with
/// its size and the day when it was written.
std::string fileReport(const FileList& files, std::u16string_view title);

}  // namespace tovan::engine
