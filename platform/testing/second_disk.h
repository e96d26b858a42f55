#pragma once

#include <filesystem>

#include "platform/system/mounts.h"
#include "platform/testing/temporary_folder.h"

namespace tovan {

/// A disk that is mounted on a folder, and can be unplugged. No test may mount anything, so a link
/// to another file system stands in for it.
class SecondDisk {
  public:
    explicit SecondDisk(std::filesystem::path place) : place_(std::move(place)) { plugIn(); }
    SecondDisk(const SecondDisk&) = delete;
    ~SecondDisk() { removeTree(content_); }

    /// Else the test has to be skipped.
    bool isAnother() const { return mountPointOf(content_) != mountPointOf(place_.parent_path()); }
    const std::filesystem::path& content() const { return content_; }

    void plugIn() const {
        std::filesystem::remove_all(place_);
        std::filesystem::create_directory_symlink(content_, place_);
    }
    /// An empty folder is left, as where fstab has the disk mounted, or nothing.
    void unplug(bool leavesFolder = true) const {
        std::filesystem::remove(place_);
        if (leavesFolder) std::filesystem::create_directory(place_);
    }

  private:
    static std::filesystem::path makeFolder() {
        std::string pattern = "/dev/shm/test-XXXXXX";
        return mkdtemp(pattern.data());
    }

    const std::filesystem::path place_;
    const std::filesystem::path content_ = makeFolder();
};

}  // namespace tovan
