#pragma once

#include <functional>
#include <list>
#include <string>
#include <vector>

#include "platform/system/folders.h"
#include "platform/window/background_work.h"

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

/// Lists folders in the background. Only the one asked for last is answered, and a slow one doesn't
/// hold up the next.
class FolderReader {
  public:
    void read(std::u16string folder, std::function<void(FolderListing)> done);

  private:
    std::list<BackgroundWork> readings_;
};

}  // namespace tovan::launcher
