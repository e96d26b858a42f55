#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace tovan {

/// One call that reads a file or folder for somebody's task. It takes no time, unless the disk is
/// asleep or out of reach; so whoever wonders why a task stands still asks slowestLook().
class DiskLook {
  public:
    /// By its path on the host.
    explicit DiskLook(std::string_view path);
    DiskLook(const DiskLook&) = delete;
    ~DiskLook();

  private:
    std::uint64_t number_;
};

/// The file or folder for which a disk has kept somebody waiting the longest, and for a few seconds
/// at least. Empty when all disks answer.
std::u16string slowestLook();

}  // namespace tovan
