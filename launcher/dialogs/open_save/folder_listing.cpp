/*
 * Lists a folder without letting a silent disk behind one of its entries hold up the rest. The
 * names are read first, each with the disk it leads to. If none needs care, the folder is read in
 * one go; otherwise the entries are looked at one by one, and silent ones pass for folders.
 * lookAt() can ask for those later, and update() puts its answers in their place.
 */
#include "launcher/dialogs/open_save/folder_listing.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <optional>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/sort_key.h"
#include "platform/base/text.h"
#include "platform/system/disk_places.h"
#include "platform/system/paths.h"
#include "platform/system/pending_answer.h"

namespace tovan::launcher {
namespace {

namespace fs = std::filesystem;

struct Name {
    std::u16string path;
    /// Another one to which it leads, if that may sleep or be out of reach.
    std::string disk;
};

std::string otherDiskOf(const fs::directory_entry& entry, const MountedDisks& mounts) {
    std::error_code ignored;
    const std::string& path = entry.path().native();
    const bool isLink = entry.is_symlink(ignored);
    if (!isLink && !mounts.isMountPoint(path)) return {};
    // A mount point is its own disk; a link is followed to the one behind it. An awake disk is
    // returned as empty, so it is looked at directly.
    std::string disk = isLink ? mounts.otherDiskBehind(path) : path;
    return mounts.isAwake(disk) ? std::string() : disk;
}

/// None when the folder cannot be read.
std::vector<Name> namesIn(std::u16string_view folder) {
    std::vector<Name> names;
    std::error_code failed;
    const MountedDisks mounts;
    // If canonical() fails, its empty path makes the iterator fail too, so `failed` is set either
    // way.
    fs::directory_iterator next(fs::canonical(findHostPath(folder), failed), failed);
    for (; !failed && next != fs::directory_iterator(); next.increment(failed)) {
        const std::u16string name = fromHostName(next->path().filename().native());
        names.push_back({joinPath(folder, name), otherDiskOf(*next, mounts)});
    }
    return failed ? std::vector<Name>() : names;
}

FolderItem itemOf(FileEntry entry) {
    std::u16string shown = fromUtf8(toHostName(entry.name));
    std::u16string lower = toLower(shown);
    return {std::move(entry), std::move(shown), std::move(lower)};
}

FileEntry unansweredFolder(std::u16string_view path) {
    FileEntry entry{.name = fileName(path), .attributes = FILE_ATTRIBUTE_DIRECTORY};
    // Without attributes from the disk, the leading dot alone tells that it is hidden.
    if (entry.name.starts_with(u'.')) entry.attributes |= FILE_ATTRIBUTE_HIDDEN;
    return entry;
}

/// A disk that keeps silent hides none of the others.
std::vector<FileEntry> lookAtEach(const std::vector<Name>& names, FolderListing& listing) {
    std::vector<FileEntry> entries;
    for (const auto& [path, disk] : names) {
        const auto look = [path] { return FindFiles(path); };
        std::optional<std::vector<FileEntry>> found;
        // A disk is not asked again once it has kept silent: of three paths on it, the first is
        // tried and the other two go straight to `unanswered`.
        if (!listing.unanswered.contains(disk)) found = disk.empty() ? look() : askAwakeDisk(look);
        if (!found) {
            listing.unanswered[disk].push_back(path);
            found = {unansweredFolder(path)};
        }
        std::ranges::move(*found, std::back_inserter(entries));
    }
    // The directory gives its names in no particular order, while FileChooser counts on the order
    // of names.
    sortByPath(entries, &FileEntry::name);
    return entries;
}

}  // namespace

void FolderListing::update(std::vector<FolderItem> answers) {
    for (FolderItem& answer : answers) {
        // Answers are matched by name. One that fits no item is dropped, and an item without an
        // answer stays as it was.
        const auto known = std::ranges::find(items, answer.name, &FolderItem::name);
        if (known != items.end()) *known = std::move(answer);
    }
}

FolderListing listFolder(std::u16string_view folder) {
    FolderListing listing;
    const std::vector<Name> names = namesIn(folder);
    // Also true without names, so a folder that namesIn() couldn't read goes to readFolder(),
    // whose failure supplies the error.
    const bool isOnOneDisk = std::ranges::all_of(names, &std::string::empty, &Name::disk);
    auto entries = isOnOneDisk ? readFolder(folder) : std::optional(lookAtEach(names, listing));
    if (!entries) return {.error = GetLastError()};

    for (FileEntry& entry : *entries) {
        if (!(entry.attributes & FILE_ATTRIBUTE_DEVICE))
            listing.items.push_back(itemOf(std::move(entry)));
    }
    return listing;
}

// Looks directly, so it waits as long as a disk takes. A path that finds nothing adds nothing.
std::vector<FolderItem> lookAt(const std::vector<std::u16string>& paths) {
    std::vector<FolderItem> items;
    for (const std::u16string& path : paths) {
        for (FileEntry& entry : FindFiles(path)) items.push_back(itemOf(std::move(entry)));
    }
    return items;
}

}  // namespace tovan::launcher
