#include <fcntl.h>
#include <linux/fs.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/files.h"
#include "platform/system/folders.h"
#include "platform/system/host_error.h"
#include "platform/system/host_files.h"
#include "platform/system/path_root.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

constexpr std::size_t kBlock = 1 << 20;

/// Rights of a new file: as far as new files here may have them, those of the original.
mode_t modeOfCopy(mode_t original, mode_t made) {
    return original & (made | (made & 0444) >> 2);
}

bool copyContent(File& from, File& to, const CopyProgress& progress) {
    // Some file systems let both files share their blocks, which takes no time.
    if (ioctl(to.descriptor(), FICLONE, from.descriptor()) == 0) return true;
    std::vector<std::byte> block(kBlock);
    std::uint64_t copied = 0;
    while (const auto count = from.read(block)) {
        if (!to.write(std::span(block).first(*count))) return false;
        copied += *count;
        if (progress && !progress(copied)) {
            SetLastError(ERROR_CANCELLED);
            return false;
        }
        if (*count < block.size()) return true;
    }
    return false;
}

bool copy(std::u16string_view from, std::u16string_view to, ReplacementFile::Existing existing,
          ReplacementFile::Flush flush, const CopyProgress& progress) {
    File source(from, Access::read, Share::readWrite, Disposition::openExisting);
    if (!source) return false;
    const std::string target = toHostPath(to);
    if (target.empty()) return false;
    struct stat original {
    }, taken{};
    if (fstat(source.descriptor(), &original) != 0) return hostFailure();
    const bool replaces = stat(target.c_str(), &taken) == 0;
    if (replaces && isSameFile(original, taken)) {
        SetLastError(ERROR_SHARING_VIOLATION);
        return false;
    }

    ReplacementFile copy(to, existing);
    if (!copy || !copyContent(source, copy.file(), progress)) return false;
    const int made = copy.file().descriptor();
    struct stat status {};
    if (!replaces && fstat(made, &status) == 0) {
        [[maybe_unused]] const int best =
            fchmod(made, modeOfCopy(original.st_mode, status.st_mode));
    }
    const timespec times[] = {{.tv_nsec = UTIME_OMIT}, original.st_mtim};
    futimens(made, times);
    return copy.commit(flush);
}

/// Who deletes or moves a file asks for all that it has to offer, so nobody else may have it open.
OpenFileClaim claimWhole(const struct stat& file) {
    return OpenFileClaim(file, Access::readWrite, Share::none);
}

bool denied() {
    SetLastError(ERROR_ACCESS_DENIED);
    return false;
}

bool isFolder(const std::string& host) {
    struct stat status {};
    return stat(host.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

/// A path that differs from another one only in the case of its last name, as it is written.
std::string asSpelt(const std::string& host, std::u16string_view path) {
    return host.substr(0, host.rfind('/') + 1) + toHostName(split(path, u"\\/").back());
}

}  // namespace

bool CopyFile(std::u16string_view from, std::u16string_view to, bool overwrite,
              const CopyProgress& progress) {
    using enum ReplacementFile::Existing;
    return copy(from, to, overwrite ? replace : refuse, ReplacementFile::Flush::later, progress);
}

bool DeleteFile(std::u16string_view path) {
    const std::string host = toHostPath(path);
    if (host.empty()) return false;
    struct stat status {};
    if (lstat(host.c_str(), &status) != 0) return hostFailure(host);
    if (isFolder(host)) return denied();
    OpenFileClaim whole;
    if (S_ISREG(status.st_mode)) {
        if (isReadOnly(status.st_mode)) return denied();
        whole = claimWhole(status);
        if (!whole.granted()) return false;
    }
    return unlink(host.c_str()) == 0 || hostFailure(host);
}

bool RemoveDirectory(std::u16string_view path) {
    const std::string host = toHostPath(path);
    if (host.empty()) return false;
    // The folder behind a drive is not the drive's to lose.
    if (split(rootOf(path).rest, u"\\/").empty()) return denied();
    struct stat status {};
    if (lstat(host.c_str(), &status) != 0) return hostFailure(host);
    const bool isLink = S_ISLNK(status.st_mode) && isFolder(host);
    return (isLink ? unlink(host.c_str()) : rmdir(host.c_str())) == 0 || hostFailure(host);
}

bool MoveFile(std::u16string_view from, std::u16string_view to) {
    const std::string source = toHostPath(from);
    std::string target = toHostPath(to);
    if (source.empty() || target.empty()) return false;
    struct stat status {};
    if (lstat(source.c_str(), &status) != 0) return hostFailure(source);
    const bool isFile = S_ISREG(status.st_mode);
    OpenFileClaim whole = isFile ? claimWhole(status) : OpenFileClaim();
    if (!whole.granted()) return false;

    // The new name finds the old one when only the case of its letters changes.
    const bool isRespelt = target == source;
    if (isRespelt) target = asSpelt(source, to);
    if (isRespelt ? rename(source.c_str(), target.c_str()) == 0 : renameToNew(source, target)) {
        return true;
    }
    if (errno != EXDEV || !isFile) return hostFailure(target);
    whole = {};
    return copy(from, to, ReplacementFile::Existing::refuse, ReplacementFile::Flush::now, {}) &&
           DeleteFile(from);
}

}  // namespace tovan
