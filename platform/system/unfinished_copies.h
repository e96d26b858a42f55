#pragma once

#include <sys/types.h>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/system/descriptor.h"
#include "platform/system/volumes.h"

/// Files are written under a hidden name that tells whose they are, so that the next writer
/// can clear away what a killed process or an unplugged disk has left. Paths are the host's.
namespace tovan {

/// A file that this process is writing, until it gets its own name or is removed. While this lives,
/// nobody takes the file for a forgotten one, and from then on everybody does, wherever its disk is
/// mounted: a disk that is unplugged may keep the file though it was renamed or removed.
class UnfinishedCopy {
  public:
    /// None.
    UnfinishedCopy() = default;
    /// Only its name; the extension begins with a dot.
    explicit UnfinishedCopy(const std::string& folder, std::string_view extension = {});
    UnfinishedCopy(UnfinishedCopy&& other) noexcept;
    UnfinishedCopy& operator=(UnfinishedCopy&& other) noexcept;
    /// Removes the file.
    ~UnfinishedCopy();

    explicit operator bool() const { return !path_.empty(); }
    const std::string& path() const { return path_; }

    /// Makes the file, for reading and writing; none with the reason in errno.
    Descriptor make(mode_t mode) const;
    /// Gives it its own name, after which this is none. False with the reason in errno, which is
    /// EEXIST when the name is taken and not to be replaced.
    [[nodiscard]] bool moveTo(const std::string& path, bool replaces);

  private:
    void forget();

    std::string path_;
};

bool isUnfinishedCopy(std::string_view name);
/// Removes those of this computer that nobody is writing any more, but for any that are themselves
/// copies of what `sourceFolder` has.
void removeUnfinishedCopies(const std::string& folder, const std::string& sourceFolder = {});
/// What new files may take there. Unfinished ones do not count, since they go first: those in the
/// folder and, if less than `wanted` is free, all below it.
std::optional<DiskSpace> spaceForNewFiles(std::u16string_view folder, std::uint64_t wanted = 0);

}  // namespace tovan
