#pragma once

#include <string_view>

/// A folder that somebody has chosen is its path and the disk on which it was then. When that disk
/// is unplugged, an empty folder may be left in its place, which takes files as well: they would be
/// hidden as soon as the disk is back. So whoever offers such a folder, measures it or writes into
/// it asks here first. Both functions look at the disk, on whatever thread.
namespace tovan {

enum class FolderState {
    there,
    /// Its disk is unplugged.
    disconnected,
    /// Moved, renamed or deleted, or yet to be made: its disk is there.
    gone,
};

/// A folder belongs to the disk on which it is seen first.
FolderState stateOfFolder(std::u16string_view folder);
/// From now on it belongs to the disk on which it is now: its user does without the other one.
/// False when that cannot be stored.
bool acceptDiskOf(std::u16string_view folder);

}  // namespace tovan
