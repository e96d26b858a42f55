#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace tovan {

/// The calls by which a job reads files and folders, on all of its threads. They take no time,
/// unless a disk is asleep or out of reach; so whoever wonders why the job stands still asks here.
/// Copies stand for the same job.
class DiskLooks {
  public:
    DiskLooks();

    /// The file or folder for which a disk has kept the job waiting the longest, and for a few
    /// seconds at least. Empty when all disks answer.
    std::u16string slowest() const;

  private:
    friend class DiskLook;
    struct Open;

    /// Work on a disk that never answers may outlive the job.
    std::shared_ptr<Open> open_;
};

/// One such call, as long as it takes.
class DiskLook {
  public:
    /// `path` on the host.
    DiskLook(const DiskLooks& job, std::string_view path);
    DiskLook(const DiskLook&) = delete;
    ~DiskLook();

  private:
    const std::shared_ptr<DiskLooks::Open> open_;
    std::uint64_t number_ = 0;
};

}  // namespace tovan
