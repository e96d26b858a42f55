#pragma once

#include <string>
#include <string_view>

/// A folder that somebody has chosen is its path and the disk on which it was then. When that disk
/// is unplugged, an empty folder may be left in its place, which takes files as well: they would be
/// hidden as soon as the disk is back. So whoever offers such a folder, measures it, writes into it
/// or misses a file in it asks here. Both functions look at the disk, on whatever thread.
///
/// A disk is known by the place where it is mounted, so two of one name may take turns there, as
/// those for backups do. Only a folder that one of them lacks is looked for on the other. Whoever
/// replaces earlier copies has to know more: see disk_places.h.
namespace tovan {

enum class FolderState {
    there,
    /// Its disk is unplugged, though another may be in its place.
    disconnected,
    /// Moved, renamed or deleted, or yet to be made: its disk is there.
    gone,
};

/// A folder belongs to the disk on which it is seen first. Only that of the disc images, which
/// nobody can choose, takes whatever disk is there. The rest is as for idOfRemovableDisk().
FolderState stateOfFolder(std::u16string_view folder, const std::string& sysfs = "/sys",
                          const std::string& ids = "/dev/disk/by-uuid");
/// From now on it belongs to the disk on which it is now: its user, who was asked, does without the
/// other one. When that cannot be stored, it is false, and the folder stays `disconnected`.
[[nodiscard]] bool acceptDiskOf(std::u16string_view folder);
/// Where the disk of a file or folder of the host is mounted, or was until it was unplugged. For
/// who tells its name: no disk is asked.
std::string diskOfFolder(const std::string& path);

}  // namespace tovan
