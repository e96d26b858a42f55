/*
 * Records the disk of each folder above the sources, and later compares to see which have gone.
 * The constructor has to run while the folders are still there, because find() skips those it
 * could not record. What find() reports collects in gone_, the only thing isBelowKnown() looks at.
 */
#include "engine/disclib/vanished_folders.h"

#include <sys/stat.h>

#include <algorithm>

#include "platform/base/path_text.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"

namespace tovan::engine {
namespace {

std::optional<dev_t> diskOf(const std::string& path) {
    struct stat status {};
    return stat(path.c_str(), &status) == 0 ? std::optional(status.st_dev) : std::nullopt;
}

}  // namespace

VanishedFolders::VanishedFolders(const std::u16string& target, const std::vector<CopyPlace>& files)
    : target_(findHostPath(target)) {
    std::u16string last;
    for (const CopyPlace& file : files) {
        std::u16string folder = parentFolder(file.source);
        if (folder == last) continue;
        last = folder;
        // Stops at a recorded folder, as the way up from it has been walked already.
        while (!folder.empty() && !folders_.contains(folder)) {
            if (const auto disk = diskOf(toHostPath(folder))) folders_.emplace(folder, *disk);
            folder = parentFolder(folder);
        }
    }
}

std::optional<std::u16string> VanishedFolders::find(const std::u16string& source) {
    std::u16string gone;
    for (std::u16string folder = parentFolder(source); !folder.empty();
         folder = parentFolder(folder)) {
        const auto before = folders_.find(folder);
        if (before == folders_.end()) continue;
        // An unmounted disk can leave its mount point behind, but on another device. With /a there
        // and /a/b and /a/b/c gone, the walk breaks at /a and yields /a/b.
        if (diskOf(toHostPath(folder)) == before->second && !lacksDevice(before->second)) break;
        gone = folder;
    }
    if (gone.empty()) return {};
    return gone_.emplace_back(gone);
}

bool VanishedFolders::isBelowKnown(const std::u16string& source) const {
    return std::ranges::any_of(gone_, [&](const std::u16string& folder) {
        return source.starts_with(joinPath(folder, u""));
    });
}

}  // namespace tovan::engine
