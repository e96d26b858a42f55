/*
 * Notes the device of each folder along a path, and later compares them from the top down.
 */
#include "platform/system/target_folder.h"

#include <sys/stat.h>

#include <algorithm>

namespace tovan {
namespace {

std::optional<dev_t> diskOf(const std::filesystem::path& folder) {
    struct stat status {};
    return stat(folder.c_str(), &status) == 0 ? std::optional(status.st_dev) : std::nullopt;
}

}  // namespace

TargetFolder::TargetFolder(const std::filesystem::path& folder) {
    // Stops at the root, which is its own parent: "/mnt/usb/out" gives out, usb, mnt.
    for (auto each = folder; each.has_relative_path(); each = each.parent_path())
        levels_.push_back({each, diskOf(each)});
    std::ranges::reverse(levels_);
}

std::filesystem::path TargetFolder::findGone() const {
    for (const auto& [folder, before] : levels_) {
        const auto disk = diskOf(folder);
        // A level that was missing at first has no device to compare, so it only has to exist now.
        if (!disk || (before && disk != before)) return folder;
    }
    return {};
}

}  // namespace tovan
