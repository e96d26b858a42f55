#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/system/disk_tables.h"

namespace tovan {

/// A file or folder on a disk that can be unplugged, whatever folder shows that today: the desktop
/// gives a disk another path when one of its name is there already.
struct DiskPlace {
    /// As idOfRemovableDisk() knows it. Empty where nobody knows, and for all that stays in place.
    std::string disk;
    /// "/Photos", and "/" for all of the disk.
    std::string path;

    friend bool operator==(const DiskPlace&, const DiskPlace&) = default;
};

// For the settings
/// "0FA1-22D0/Photos/"
std::u16string toText(const DiskPlace& place);
DiskPlace diskPlaceIn(std::u16string_view text);
/// "/home/ann/Photos/": the same under whatever letter the disk appears.
std::u16string lastingName(std::string_view hostPath);

/// Which disks are mounted where. It waits for none, so it is for the user-interface thread as
/// well. It holds for the moment.
class MountedDisks {
  public:
    MountedDisks();

    /// For a path without links.
    DiskPlace placeOf(std::string_view path) const;
    /// Empty when its disk is not mounted, or shows only other parts.
    std::string pathOf(const DiskPlace& place) const;

    /// To what a path leads, through whatever links.
    enum class Holder {
        /// Nothing, or the place that an unplugged disk has left empty.
        nobody,
        /// A disk in one of the places that disks get as they come.
        anyDisk,
        /// What somebody wants there: a folder of the system, or a disk that always gets this
        /// place.
        owner,
    };
    struct Held {
        Holder by = Holder::nobody;
        /// If that can be unplugged.
        std::string disk{};
    };
    Held holderOf(const std::string& path) const;

    /// The mount point of the disk to which a path leads, through whatever links. One that may
    /// sleep is not asked whether a link goes on from there.
    std::string diskOf(const std::string& path) const;
    /// The same for a link whose own disk has just answered, so what lies there is followed. Empty
    /// when it does not lead to another one. Its folder's path has no links.
    std::string otherDiskBehind(const std::string& link) const;
    /// For a path without links.
    bool isMountPoint(std::string_view path) const;
    /// Whether the disk that is mounted there never sleeps, as far as anybody can tell: it has the
    /// system or the program's settings.
    bool isAwake(std::string_view mountPoint) const;

  private:
    struct Mount : MountedFileSystem {
        /// Reading it can wake up no disk.
        bool isAwake = false;
    };

    /// The one that shows a path; null for none.
    const Mount* above(std::string_view path) const;
    struct Way {
        /// Without links, as far as disks that are awake tell.
        std::string end;
        bool isThere = false;
    };
    /// `answering` is a disk that need not be awake.
    Way follow(const std::string& path, const Mount* answering = nullptr) const;
    DiskPlace placeOn(const Mount& mount, std::string_view path) const;

    const DiskTables tables_ = DiskTables::current();
    std::vector<Mount> mounts_;
};

/// The same as MountedDisks::placeOf(), for who may wait for the disk: one that sleeps may have to
/// tell which it is.
DiskPlace diskPlaceOf(const std::string& path);

}  // namespace tovan
