#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tovan::launcher {

/// Where the disks are mounted that the user has saved to or opened from, kept in the settings. The
/// empty mount point of one that is away is no place to begin in: what is saved there would be
/// hidden as soon as the disk is back.
class KnownDisks {
  public:
    KnownDisks();

    /// Whether one of them has gone from where the folder is. Asks the disk; for any thread.
    bool hasLeft(std::u16string_view folder) const;
    static void noteThatOf(std::u16string_view folder);

  private:
    /// The latest last.
    std::vector<std::string> mountPoints_;
};

}  // namespace tovan::launcher
