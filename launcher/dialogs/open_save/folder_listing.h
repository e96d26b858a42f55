#pragma once

#include <map>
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
    /// The paths of those that lead to a disk that keeps silent, by that disk. They pass for
    /// folders until it answers.
    std::map<std::string, std::vector<std::u16string>> unanswered;
    /// Why the folder cannot be read; else 0.
    DWORD error = 0;

    /// What lookAt() has found out since.
    void update(std::vector<FolderItem> answers);
};

/// Waits for no disk but that of the folder itself.
FolderListing listFolder(std::u16string_view folder);
std::vector<FolderItem> lookAt(const std::vector<std::u16string>& paths);

}  // namespace tovan::launcher
