#pragma once

#include <string>
#include <string_view>

#include "platform/system/descriptor.h"

namespace tovan {

/// A folder for temporary files of this process alone. What processes that were killed have left
/// beside it is removed when it is made.
class ProcessFolder {
  public:
    /// Throws std::filesystem::filesystem_error.
    explicit ProcessFolder(const std::string& hostParent);

    /// With a backslash at its end.
    const std::u16string& path() const { return path_; }

  private:
    /// Ends with its process, however that ends, and tells others what has been left behind.
    Descriptor lock_;
    std::u16string path_;
};

/// The ProcessFolder in the host's place for temporary files, which may have little room.
std::u16string GetTempPath();
/// Makes a new, empty file in the folder and returns its path: up to three characters of the
/// prefix, a hexadecimal number and ".tmp". Empty when that fails, with the reason in
/// GetLastError().
std::u16string GetTempFileName(std::u16string_view folder, std::u16string_view prefix);
/// Only trying tells: rights are not all that keeps files out of a folder. `size` asks for more
/// than that there is room: FAT has no files of 4 GB.
bool canMakeFilesIn(std::u16string_view folder, std::uint64_t size = 0);

}  // namespace tovan
