#pragma once

#include <string_view>

#include "platform/base/types.h"

namespace tovan::caddeck {

/// Links are removed, not followed. An empty path and a root are left alone.
void DeleteFolderTree(std::u16string_view folder);
/// Each file counts with its whole kilobytes.
LONG FolderSizeKB(std::u16string_view folder);

}  // namespace tovan::caddeck
