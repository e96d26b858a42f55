/*
 * Reads folders in the background and hands over each listing sorted by shown name. Every read()
 * cancels the readings before it and starts its own, whose result reaches `done` if it completes.
 */
#include "launcher/dialogs/open_save/folder_reader.h"

#include <algorithm>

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
    // Names that compare equal keep the order in which they were read.
    std::ranges::stable_sort(listing.items, [](const FolderItem& a, const FolderItem& b) {
        return lstrcmpi(a.shownName, b.shownName) < 0;
    });
    return listing;
}

void FolderReader::read(std::u16string folder, std::function<void(FolderListing)> done) {
    // Destroying one that runs would wait for its disk.
    readings_.remove_if([](const BackgroundWork& reading) { return !reading.running(); });
    // Cancelled readings stay in the list while they run; a later read() removes them.
    for (BackgroundWork& reading : readings_) reading.cancel();

    // Shared by both functions: the first fills it, the second passes it on, and it lives as long
    // as either.
    const auto listing = std::make_shared<FolderListing>();
    readings_.emplace_back(
        [listing, folder = std::move(folder)](BackgroundWork::Owner&) {
            *listing = listFolder(folder);
        },
        [listing, done = std::move(done)](const BackgroundWork::Outcome& outcome) {
            if (outcome.completed()) done(std::move(*listing));
        });
}

}  // namespace tovan::launcher
