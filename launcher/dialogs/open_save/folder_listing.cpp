#include "launcher/dialogs/open_save/folder_listing.h"

#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/paths.h"

namespace tovan::launcher {

FolderListing listFolder(std::u16string_view folder) {
    auto entries = readFolder(folder);
    if (!entries) return {.error = GetLastError()};

    FolderListing listing;
    for (FileEntry& entry : *entries) {
        if (entry.attributes & FILE_ATTRIBUTE_DEVICE) continue;
        std::u16string shown = fromUtf8(toHostName(entry.name));
        std::u16string lower = toLower(shown);
        listing.items.push_back({std::move(entry), std::move(shown), std::move(lower)});
    }
    return listing;
}

}  // namespace tovan::launcher
