#pragma once

#include <sys/stat.h>

#include <array>
#include <cstdint>
#include <string>

#include "platform/base/time.h"

/// What the calls about files share below the suite's paths.
namespace tovan {

/// Nobody may write into it: that is how the host says "read-only".
constexpr bool isReadOnly(mode_t mode) {
    return (mode & 0222) == 0;
}

inline bool isSameFile(const struct stat& a, const struct stat& b) {
    return a.st_dev == b.st_dev && a.st_ino == b.st_ino;
}

/// A FIFO, a socket or a character device. Nobody opens one to see what it is: that alone wakes the
/// program at its other end, or rewinds a tape.
bool isStream(const std::string& path);

/// What futimens() and the like are to give a copy. Some drivers behind FUSE take no notice of a
/// call that leaves one of the times as it is.
inline std::array<timespec, 2> timesOf(const struct stat& original) {
    return {original.st_atim, original.st_mtim};
}

/// For who writes a long file from its front: to be called with its length before and after each
/// piece. Else the disk would get most of it in the end, behind a progress that says that all is
/// done. False when the disk has failed; errno says why.
[[nodiscard]] bool writeSteadily(int file, std::uint64_t before, std::uint64_t now);

/// Renames without ever replacing anything; false with EEXIST in errno when the new name is taken.
bool renameToNew(const std::string& from, const std::string& to);

}  // namespace tovan
