#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tovan {

/// Where the system tells of its disks and drives. Whoever asks for those goes by it, so that tests
/// can have their own.
struct DiskTables {
    /// The kernel's devices.
    std::string sysfs = "/sys";
    /// In which udev names each disk by its UUID.
    std::string ids = "/dev/disk/by-uuid";
    std::string mounts = "/proc/self/mountinfo";
    /// How the device files of disc units begin. A number follows.
    std::string discUnits = "/dev/sr";

    /// Those that hold for this process. Any thread may ask.
    static DiskTables current();
    /// For tests, which may mount nothing. Answers those before.
    static DiskTables exchange(DiskTables next);
};

struct MountedFileSystem {
    /// The st_dev of its files.
    std::uint64_t disk = 0;
    /// The folder of the disk that is shown.
    std::string shown;
    std::string folder;
    /// "ext4"
    std::string type;
    /// "/dev/sdb1", or "//server/share"
    std::string source;
};

/// In the order in which they were mounted: of several in one place the last is seen. No disk is
/// asked.
std::vector<MountedFileSystem> currentMounts();

}  // namespace tovan
