#pragma once

#include <string_view>

/// A folder that somebody has chosen is its path and the disk on which it was then. When that disk
/// is unplugged, an empty folder may be left in its place, which takes files as well: they would be
/// hidden as soon as the disk is back. So whoever offers such a folder, measures it, writes into it
/// or misses a file in it asks here. Both functions look at the disk, on whatever thread.
///
/// A disk is known by the place where it is mounted, so two of one name may take turns there, as
/// those for backups do.
namespace tovan {

enum class FolderState {
    there,
    /// Its disk is unplugged.
    disconnected,
    /// Moved, renamed or deleted, or yet to be made: its disk is there.
    gone,
};

/// A folder belongs to the disk on which it is seen first. Only that of the disc images, which
/// nobody can choose, takes whatever disk is there.
FolderState stateOfFolder(std::u16string_view folder);
/// From now on it belongs to the disk on which it is now: its user, who was asked, does without the
/// other one. When that cannot be stored, it is false, and the folder stays `disconnected`.
[[nodiscard]] bool acceptDiskOf(std::u16string_view folder);

}  // namespace tovan
