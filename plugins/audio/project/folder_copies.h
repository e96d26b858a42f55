#pragma once

#include <optional>

#include "plugins/audio/core/tracks/track.h"
#include "plugins/audio/project/file_search.h"
#include "plugins/audio/project/folder_rule.h"

namespace tovan::brantor {

/// What a place has of a folder that is gone, `moved` being where else its songs were found.
/// Nothing where that is not all that is left of them. It looks at the disk.
std::optional<FolderCopy> copyIn(const std::u16string& place, const Track& folder,
                                 const MovedFiles& moved);

}  // namespace tovan::brantor
