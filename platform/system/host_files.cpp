#include "platform/system/host_files.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>

namespace tovan {

bool isStream(const std::string& path) {
    struct stat status {};
    return stat(path.c_str(), &status) == 0 &&
           (S_ISFIFO(status.st_mode) || S_ISSOCK(status.st_mode) || S_ISCHR(status.st_mode));
}

bool writeSteadily(int file, std::uint64_t before, std::uint64_t now) {
    constexpr std::uint64_t kPart = 8 << 20;
    constexpr unsigned kWhole =
        SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE | SYNC_FILE_RANGE_WAIT_AFTER;
    for (std::uint64_t part = before / kPart; part < now / kPart; ++part) {
        const auto start = static_cast<off64_t>(part * kPart);
        // The disk writes this part while the next one is made.
        sync_file_range(file, start, kPart, SYNC_FILE_RANGE_WRITE);
        const bool failed = part > 0 && sync_file_range(file, start - kPart, kPart, kWhole) != 0;
        if (failed && (errno == EIO || errno == ENOSPC || errno == EDQUOT)) return false;
    }
    return true;
}

bool renameToNew(const std::string& from, const std::string& to) {
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;
    // Network file systems do not know this call, but a second name for a file is just as safe.
    if (link(from.c_str(), to.c_str()) == 0) return unlink(from.c_str()) == 0;
    if (errno == EEXIST) return false;
    struct stat taken {};
    if (lstat(to.c_str(), &taken) == 0) {
        errno = EEXIST;
        return false;
    }
    return rename(from.c_str(), to.c_str()) == 0;
}

}  // namespace tovan
