#include "platform/system/chosen_folders.h"

#include <filesystem>
#include <optional>

#include "platform/base/format.h"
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
constexpr std::u16string_view kFolders = u"SOFTWARE\\Tovan\\FolderDisks";
/// Of those on removable disks, the id of the one on which each was last.
constexpr std::u16string_view kDiskIds = u"SOFTWARE\\Tovan\\FolderDiskIds";

struct Known {
    fs::path folder;
    std::string disk;
};

/// Names of settings ignore case, those of folders do not.
std::u16string settingOf(const fs::path& folder) {
    std::u16string name;
    for (const unsigned char byte : folder.native()) name += format(u"%02x", byte);
    return name;
}

/// The simulated recorder writes there whatever anybody chooses.
bool isFixed(const fs::path& folder) {
    return folder == discImageFolder();
}

/// The disk that holds these settings is there whenever anybody asks.
bool isOwnDisk(const std::string& disk) {
    return isWithin(mountPointOf(userDataFolder()), disk);
}

std::optional<Known> knownDiskOf(const fs::path& folder) {
    if (isFixed(folder)) return std::nullopt;
    const RegistryKey known = RegistryKey::open(Hive::currentUser, kFolders);
    if (!known) return std::nullopt;
    for (fs::path each = folder; each.has_relative_path(); each = each.parent_path()) {
        if (const auto disk = known.text(settingOf(each))) return Known{each, toUtf8(*disk)};
    }
    return std::nullopt;
}

bool remember(const fs::path& folder, const std::string& disk) {
    return RegistryKey::create(Hive::currentUser, kFolders).set(settingOf(folder), fromUtf8(disk));
}

/// When that fails, the folder belongs to the disk on which it is seen next.
void noteSeen(const fs::path& folder, const std::string& disk) {
    if (isFixed(folder)) return;
    const auto known = knownDiskOf(folder);
    if (known ? known->disk != disk : !isOwnDisk(disk)) (void)remember(folder, disk);
}

std::string idOfDiskWith(const fs::path& folder) {
    const RegistryKey known = RegistryKey::open(Hive::currentUser, kDiskIds);
    return known ? toUtf8(known.text(settingOf(folder)).value_or(u"")) : std::string();
}

/// When that fails, a folder that is missing later on counts as deleted.
void noteDiskWith(const fs::path& folder, const std::string& id) {
    if (id.empty() || id == idOfDiskWith(folder)) return;
    (void)RegistryKey::create(Hive::currentUser, kDiskIds).set(settingOf(folder), fromUtf8(id));
}

/// Whether only the empty place of its disk can be there.
bool isUnplugged(const std::string& path, const std::string& disk) {
    const auto known = knownDiskOf(path);
    // What has been mounted within that disk since is no loss.
    if (known && !isWithin(disk, known->disk)) return true;
    const bool isAccepted = known && awaitsMount(known->folder);
    return awaitsMount(path) && !isAccepted;
}

}  // namespace

FolderState stateOfFolder(std::u16string_view folder, const std::string& sysfs,
                          const std::string& ids) {
    const std::string path = findHostPath(folder);
    // A letter without a disk leads nowhere.
    if (path.empty()) return FolderState::disconnected;
    // First, since its disk may have to wake up for that, and be unplugged meanwhile.
    std::error_code failed;
    const bool isThere = fs::is_directory(path, failed);
    const std::string disk = mountPointOf(path);
    if (isUnplugged(path, disk)) return FolderState::disconnected;
    noteSeen(disk, disk);
    const std::string id = idOfRemovableDiskOf(disk, sysfs, ids);
    if (isThere) {
        noteSeen(path, disk);
        noteDiskWith(path, id);
        return FolderState::there;
    }
    if (const std::string own = idOfDiskWith(path); !own.empty() && !id.empty() && id != own)
        return FolderState::disconnected;
    const bool isAtHome = isWithin(path, homeFolder().native());
    return !isAtHome && lacksItsDisk(path) ? FolderState::disconnected : FolderState::gone;
}

bool acceptDiskOf(std::u16string_view folder) {
    const std::string path = findHostPath(folder);
    return !path.empty() && remember(path, mountPointOf(path));
}

std::string diskOfFolder(const std::string& path) {
    const std::string mounted = mountPointAbove(path);
    const auto known = knownDiskOf(path);
    return known && isWithin(known->disk, mounted) ? known->disk : mounted;
}

}  // namespace tovan
