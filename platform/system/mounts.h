#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace tovan {

/// The folder in which the host shows the files of a device; empty when it shows none.
std::string mountedFolder(std::string_view device);
/// The folder of a network share that the user or the system has opened; empty when nobody has.
std::string shareFolder(std::u16string_view server, std::u16string_view share);
/// The folders of the disks, sticks and shares that the user would look for in a file manager.
std::vector<std::string> mountedDisks();
/// Whether the desktop and its user mount disks there as they come.
bool isPlaceOfDisks(std::string_view folder);

/// The folders of all file systems. No disk is asked.
std::set<std::string> mountPoints();
/// Where the file system is mounted on which a path of the host lies, or would lie.
std::string mountPointOf(const std::string& path);
/// The same for a path without links. No disk is asked.
std::string mountPointAbove(std::string_view path);
/// Whether the disk below a path of the host can be unplugged, as a USB stick can. `sysfs` is where
/// the kernel describes its devices.
bool isOnRemovableDisk(const std::string& path, const std::string& sysfs = "/sys");
/// Whether the device of a file system is gone, though that may stay mounted for a moment: then
/// what was read lately is still there, and all else fails. `disk` is the st_dev of its files.
bool lacksDevice(std::uint64_t disk, const std::string& sysfs = "/sys");
/// Whoever reads a stick while it is pulled out gets errors before the system knows that it is
/// gone. So who is about to blame its disk for one asks here whether `isGone` comes true within a
/// moment.
bool awaitUnplugging(const std::function<bool()>& isGone);
/// Tells such a disk from all others that are mounted in the same place, as memory cards are. Empty
/// for any other, and where nobody knows. A mounted image is one as well. `disk` is the st_dev of
/// its files, and `ids` the folder in which udev names each disk by its UUID. One that udev does
/// not name is asked.
std::string idOfRemovableDisk(std::uint64_t disk, const std::string& sysfs = "/sys",
                              const std::string& ids = "/dev/disk/by-uuid");
/// The same for who must not wait: empty as well as long as a disk that would have to be asked
/// sleeps.
std::string knownIdOfRemovableDisk(std::uint64_t disk, const std::string& sysfs,
                                   const std::string& ids);
/// The same for the disk of a file or folder, which is asked.
std::string idOfRemovableDiskOf(const std::string& path, const std::string& sysfs = "/sys",
                                const std::string& ids = "/dev/disk/by-uuid");
/// Whether a path lies at or below a mount point of fstab on which nothing is mounted. As for
/// libmount, LIBMOUNT_FSTAB names another table.
bool awaitsMount(const std::string& path);
/// The same for all disks: also where a stick, or a share that the user opens, is mounted, and is
/// not now.
bool lacksItsDisk(const std::string& path);

}  // namespace tovan
