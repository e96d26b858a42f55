#pragma once

#include <sys/types.h>

#include <filesystem>
#include <optional>
#include <vector>

namespace tovan {

/// A folder that gets files for a while, by its path on the host.
class TargetFolder {
  public:
    explicit TargetFolder(const std::filesystem::path& folder);

    /// The topmost folder that has gone, and with it all below; empty while everything is there. A
    /// disk that was unplugged may have left a folder behind that takes files as well.
    std::filesystem::path findGone() const;

  private:
    struct Level {
        std::filesystem::path folder;
        /// On which it was at first, if it was there.
        std::optional<dev_t> disk;
    };
    /// The topmost first.
    std::vector<Level> levels_;
};

}  // namespace tovan
