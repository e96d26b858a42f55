#include "platform/system/chosen_folders.h"

#include <filesystem>
#include <optional>

#include "platform/base/text.h"
#include "platform/system/host_folders.h"
#include "platform/system/mounts.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/system/tree_walk.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

/// Folders of the host, each with the place where its disk is mounted. All below them follow them.
constexpr std::u16string_view kFolders = u"SOFTWARE\\Tovan\\Folders";

/// The disk that holds these settings is there whenever anybody asks.
bool isOwnDisk(const std::string& disk) {
    return isWithin(mountPointOf(userDataFolder()), disk);
}

std::optional<std::string> knownDiskOf(const fs::path& folder) {
    const RegistryKey known = RegistryKey::open(Hive::currentUser, kFolders);
    if (!known) return std::nullopt;
    for (fs::path each = folder; each.has_relative_path(); each = each.parent_path()) {
        if (const auto disk = known.text(fromUtf8(each.native()))) return toUtf8(*disk);
    }
    return std::nullopt;
}

bool note(const fs::path& folder, const std::string& disk) {
    const auto known = knownDiskOf(folder);
    if (known == disk || (!known && isOwnDisk(disk))) return true;
    return RegistryKey::create(Hive::currentUser, kFolders)
        .set(fromUtf8(folder.native()), fromUtf8(disk));
}

}  // namespace

FolderState stateOfFolder(std::u16string_view folder) {
    const std::string path = findHostPath(folder);
    // A letter without a disk leads nowhere.
    if (path.empty()) return FolderState::disconnected;
    const std::string disk = mountPointOf(path);
    const auto known = knownDiskOf(path);
    // What has been mounted within that disk since is no loss.
    if (known ? !isWithin(disk, *known) : awaitsMount(path)) return FolderState::disconnected;
    note(disk, disk);
    std::error_code failed;
    if (fs::is_directory(path, failed)) {
        note(path, disk);
        return FolderState::there;
    }
    const bool isAtHome = isWithin(path, homeFolder().native());
    return !isAtHome && lacksItsDisk(path) ? FolderState::disconnected : FolderState::gone;
}

bool acceptDiskOf(std::u16string_view folder) {
    const std::string path = findHostPath(folder);
    return !path.empty() && note(path, mountPointOf(path));
}

}  // namespace tovan
