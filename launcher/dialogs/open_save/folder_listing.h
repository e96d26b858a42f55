#pragma once

#include <string>
#include <vector>

#include "platform/system/folders.h"

namespace tovan::launcher {

struct FolderItem : FileEntry {
    /// As the desktop spells it.
    std::u16string shownName;
    std::u16string lowerCaseName;

    bool isHidden() const { return attributes & FILE_ATTRIBUTE_HIDDEN; }
};

struct FolderListing {
    /// Files and folders, by name.
    std::vector<FolderItem> items;
    /// Why the folder cannot be read; else 0.
    DWORD error = 0;
};

FolderListing listFolder(std::u16string_view folder);

}  // namespace tovan::launcher
