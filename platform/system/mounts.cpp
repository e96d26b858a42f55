#include "platform/system/mounts.h"

#include <mntent.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <sys/vfs.h>

#include <algorithm>
#include <bit>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <set>
#include <thread>

#include "platform/base/text.h"
#include "platform/system/disk_tables.h"
#include "platform/system/host_folders.h"
#include "platform/system/pending_answer.h"
#include "platform/system/tree_walk.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

/// Where the desktop and its user mount disks.
constexpr const char* kPlacesOfDisks[] = {"/media/", "/run/media/", "/mnt/"};

/// The folders on which fstab has something mounted.
std::vector<std::string> plannedMounts() {
    const char* const named = std::getenv("LIBMOUNT_FSTAB");
    std::vector<std::string> folders;
    FILE* const table = setmntent(named ? named : _PATH_MNTTAB, "re");
    if (!table) return folders;
    mntent mount{};
    char line[8192];
    while (getmntent_r(table, &mount, line, sizeof line)) folders.emplace_back(mount.mnt_dir);
    endmntent(table);
    return folders;
}

/// Of several mounts in one place the last is seen.
template <class Fits>
std::string lastMount(Fits fits) {
    std::string folder;
    for (const MountedFileSystem& mount : currentMounts()) {
        if (fits(mount)) folder = mount.folder;
    }
    return folder;
}

/// Shares that file managers open appear as "smb-share:server=nas,share=music,user=ann".
std::string shareOfDesktop(std::u16string_view server, std::u16string_view share) {
    std::u16string wanted = u"smb-share:server=";
    wanted.append(server).append(u",share=").append(share).append(u",");
    std::error_code failed;
    for (const auto& entry : fs::directory_iterator(runtimeFolder() / "gvfs", failed)) {
        const std::u16string name = fromUtf8(entry.path().filename().native()) + u',';
        if (startsWithIgnoringCase(name, wanted)) return entry.path();
    }
    return {};
}

/// Wherever links lead, and without a slash at the end.
std::string realPath(const fs::path& path) {
    std::error_code failed;
    const fs::path real = fs::weakly_canonical(path, failed);
    return ((failed ? path : real) / "").parent_path();
}

/// The folder in sysfs of what has a file system; empty for a network share and the like.
fs::path deviceOf(dev_t disk, const fs::path& sysfs) {
    const std::string number = std::to_string(major(disk)) + ':' + std::to_string(minor(disk));
    std::error_code failed;
    return fs::canonical(sysfs / "dev/block" / number, failed);
}

/// `device` is its folder in sysfs.
bool canBeUnplugged(const fs::path& device) {
    // A USB disk does not call itself removable; only card readers and old sticks do.
    const bool isUsb = std::ranges::any_of(
        device, [](const fs::path& name) { return name.native().starts_with("usb"); });
    const auto callsItselfRemovable = [](const fs::path& disk) {
        return std::ifstream(disk / "removable").get() == '1';
    };
    if (isUsb || callsItselfRemovable(device) || callsItselfRemovable(device.parent_path()))
        return true;
    // An encrypted disk is a device of its own above the real one.
    std::error_code failed;
    for (const auto& below : fs::directory_iterator(device / "slaves", failed)) {
        if (canBeUnplugged(fs::canonical(below, failed))) return true;
    }
    return false;
}

/// What udev calls a disk; empty where it names none.
std::string idFromUdev(const fs::path& device, const std::string& ids) {
    std::error_code failed;
    for (const auto& id : fs::directory_iterator(ids, failed)) {
        if (fs::read_symlink(id.path(), failed).filename() == device.filename())
            return id.path().filename();
    }
    return {};
}

/// Only ext2 to ext4 make it from the UUID. For others it is the number of the device, which the
/// next disk gets as well.
std::string idFromFileSystem(const fs::path& device) {
    const std::string source = "/dev/" + device.filename().native();
    const std::string folder = lastMount(
        [&](const auto& mount) { return mount.source == source && mount.type.starts_with("ext"); });
    struct statfs facts {};
    if (folder.empty() || ::statfs(folder.c_str(), &facts) != 0) return {};
    return std::to_string(std::bit_cast<std::uint64_t>(facts.f_fsid));
}

/// The ids that file systems tell themselves where udev names no disks.
class ToldIds {
  public:
    static ToldIds& instance() {
        static ToldIds ids;
        return ids;
    }

    /// Waits for the disk.
    std::string ask(const fs::path& device) {
        const std::string disk = diskIn(device);
        std::string id = idFromFileSystem(device);
        std::scoped_lock lock(changing_);
        return ids_[disk] = std::move(id);
    }
    /// Waits only once, and no longer than for a disk that is awake. One that sleeps has no id
    /// until it has answered.
    std::string known(const fs::path& device) {
        {
            std::scoped_lock lock(changing_);
            const auto [told, isNew] = ids_.try_emplace(diskIn(device));
            if (!isNew) return told->second;
        }
        return askAwakeDisk([this, device] { return ask(device); }).value_or(std::string());
    }

  private:
    /// Tells it from others that have the device's name before or after it, as cards in a reader.
    static std::string diskIn(const fs::path& device) {
        std::string number;
        // A partition has that of its disk.
        if (!(std::ifstream(device / "diskseq") >> number))
            std::ifstream(device.parent_path() / "diskseq") >> number;
        return device.native() + ' ' + number;
    }

    std::mutex changing_;
    std::map<std::string, std::string> ids_;
};

/// `tell` is asked where udev does not know.
std::string idOf(std::uint64_t disk, const std::string& sysfs, const std::string& ids,
                 std::string (ToldIds::*tell)(const fs::path& device)) {
    const fs::path device = deviceOf(disk, sysfs);
    const bool isImage = device.filename().native().starts_with("loop");
    if (device.empty() || !(isImage || canBeUnplugged(device))) return {};
    std::string id = idFromUdev(device, ids);
    return id.empty() ? (ToldIds::instance().*tell)(device) : id;
}

}  // namespace

std::string mountedFolder(std::string_view device) {
    return lastMount([&](const auto& mount) { return mount.source == device; });
}

std::string shareFolder(std::u16string_view server, std::u16string_view share) {
    std::u16string wanted = u"//";
    wanted.append(server).append(u"/").append(share);
    const std::string folder = lastMount(
        [&](const auto& mount) { return equalIgnoringCase(fromUtf8(mount.source), wanted); });
    return folder.empty() ? shareOfDesktop(server, share) : folder;
}

std::vector<std::string> mountedDisks() {
    std::set<std::string> folders;
    for (const MountedFileSystem& mount : currentMounts()) {
        if (isPlaceOfDisks(mount.folder)) folders.insert(mount.folder);
    }
    std::error_code failed;
    for (const auto& share : fs::directory_iterator(runtimeFolder() / "gvfs", failed)) {
        folders.insert(share.path());
    }
    return {folders.begin(), folders.end()};
}

bool isPlaceOfDisks(std::string_view folder) {
    return std::ranges::any_of(
        kPlacesOfDisks,
        [name = std::string(folder) + '/'](const char* place) { return name.starts_with(place); });
}

std::set<std::string> mountPoints() {
    std::set<std::string> folders;
    for (const MountedFileSystem& mount : currentMounts()) folders.insert(mount.folder);
    return folders;
}

std::string mountPointOf(const std::string& path) {
    return mountPointAbove(realPath(path));
}

std::string mountPointAbove(std::string_view path) {
    std::string deepest = "/";
    for (const MountedFileSystem& mount : currentMounts()) {
        if (mount.folder.size() > deepest.size() && isWithin(path, mount.folder))
            deepest = mount.folder;
    }
    return deepest;
}

bool isOnRemovableDisk(const std::string& path, const std::string& sysfs) {
    struct stat facts {};
    if (::stat(path.c_str(), &facts) != 0) return false;
    const fs::path device = deviceOf(facts.st_dev, sysfs);
    return !device.empty() && canBeUnplugged(device);
}

bool lacksDevice(std::uint64_t disk, const std::string& sysfs) {
    // Network shares and the like have none.
    const bool hasDevice = major(disk) != 0;
    return hasDevice && fs::exists(fs::path(sysfs) / "dev/block") && deviceOf(disk, sysfs).empty();
}

bool awaitUnplugging(const std::function<bool()>& isGone) {
    using namespace std::chrono_literals;
    constexpr int kMostLooks = 40;
    for (int looks = 1; !isGone(); ++looks) {
        if (looks == kMostLooks) return false;
        std::this_thread::sleep_for(50ms);
    }
    return true;
}

std::string idOfRemovableDisk(std::uint64_t disk, const std::string& sysfs,
                              const std::string& ids) {
    return idOf(disk, sysfs, ids, &ToldIds::ask);
}

std::string knownIdOfRemovableDisk(std::uint64_t disk, const std::string& sysfs,
                                   const std::string& ids) {
    return idOf(disk, sysfs, ids, &ToldIds::known);
}

std::string idOfRemovableDiskOf(const std::string& path, const std::string& sysfs,
                                const std::string& ids) {
    struct stat facts {};
    return ::stat(path.c_str(), &facts) == 0 ? idOfRemovableDisk(facts.st_dev, sysfs, ids)
                                             : std::string();
}

bool awaitsMount(const std::string& path) {
    const std::string real = realPath(path);
    const std::string mounted = mountPointOf(real);
    return std::ranges::any_of(plannedMounts(), [&](const fs::path& planned) {
        if (!planned.is_absolute()) return false;
        // The mount point itself is not looked at: it may belong to a server that does not answer.
        const fs::path point = (planned.lexically_normal() / "").parent_path();
        const std::string folder = realPath(point.parent_path()) / point.filename();
        return folder.size() > mounted.size() && isWithin(real, folder);
    });
}

bool lacksItsDisk(const std::string& path) {
    const std::string mounted = mountPointOf(path) + '/';
    const std::string shares = (runtimeFolder() / "gvfs/").native();
    if (path.starts_with(shares)) {
        // Of a connection that has broken off, nobody can tell.
        std::error_code ignored;
        return !fs::exists(path.substr(0, path.find('/', shares.size())), ignored);
    }
    return awaitsMount(path) || std::ranges::any_of(kPlacesOfDisks, [&](const char* place) {
               return path.starts_with(place) && !mounted.starts_with(place);
           });
}

}  // namespace tovan
