#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace tovan {

/// The calls by which a job reads and writes files and folders, on all of its threads. They take no
/// time, unless a disk is asleep or out of reach; so whoever wonders why the job stands still asks
/// here. Copies stand for the same job.
class DiskLooks {
  public:
    DiskLooks();

    /// The file or folder for which a disk has now kept the job waiting the longest, and for a few
    /// seconds at least. Empty when all disks answer.
    std::u16string slowest() const;

  private:
    friend class DiskLook;
    struct Open;

    /// Work on a disk that never answers may outlive the job.
    std::shared_ptr<Open> open_;
};

/// One such call, as long as it takes. It may also stand for all that a thread does at one place,
/// such as the folder that it fills: what the thread does elsewhere meanwhile has a look of its own
/// and is no part of it, and the time counts anew behind that.
class DiskLook {
  public:
    /// `path` on the host.
    DiskLook(const DiskLooks& job, std::string_view path);
    /// For the job whose look this thread is within; without one, it does nothing.
    explicit DiskLook(std::string_view path);
    /// The same, but on a thread without one, such as one that reads ahead, it is for `other`.
    DiskLook(std::string_view path, const DiskLooks& other);
    DiskLook(const DiskLook&) = delete;
    ~DiskLook();

    /// The path of what waits for no disk of files, but for a drive, another thread or a user.
    static constexpr std::string_view kNoDisk{};

  private:
    using Job = std::shared_ptr<DiskLooks::Open>;

    DiskLook(Job job, std::string_view path);
    void begin();
    void end();

    /// The one of this thread in which the latest begins.
    static thread_local DiskLook* innermost;

    const Job job_;
    const std::string path_;
    DiskLook* const outer_;
    std::uint64_t number_ = 0;
};

}  // namespace tovan
