/*
 * Copies, deletes and moves files and removes folders under Windows-style paths, which
 * findHostPath first turns into paths of the host. Copying writes into a ReplacementFile, gives it
 * the rights and times of the original and commits it last. Moving is a rename where possible;
 * between file systems a file is copied and then deleted. Deleting and moving a regular file first
 * claim it whole, so one that is in use elsewhere is refused. Failures return false.
 */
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
    // Whoever may read the new file may also execute it if the original allows that. With made
    // 0644 the mask is 0644 | 0111 = 0755, so 0777 becomes 0755. With made 0600 it is 0700, so
    // 0755 becomes 0700.
    return original & (made | (made & 0444) >> 2);
}

bool copyContent(File& from, File& to, const CopyProgress& progress) {
    // Without a callback copying goes on. A callback that returns false ends it with
    // ERROR_CANCELLED.
    const auto goesOn = [&](std::uint64_t copied) {
        if (!progress || progress(copied)) return true;
        SetLastError(ERROR_CANCELLED);
        return false;
    };
    // Some file systems let both files share their blocks, which takes no time.
    if (ioctl(to.descriptor(), FICLONE, from.descriptor()) == 0) {
        // All is done in one step, so progress is reported once, with the whole size.
        return goesOn(from.size().value_or(0));
    }
    std::vector<std::byte> block(kBlock);
    std::uint64_t copied = 0;
    // A file of 2.5 MiB takes three rounds, the last one short, which marks the end. One of
    // exactly 1 MiB needs a second round that reads nothing, and an empty one reports 0 once. The
    // loop itself ends only when reading fails.
    while (const auto count = from.read(block)) {
        copied += *count;
        if (!to.write(std::span(block).first(*count)) || !goesOn(copied)) return false;
        if (*count < block.size()) return true;
    }
    return false;
}

bool copy(std::u16string_view from, std::u16string_view to, ReplacementFile::Existing existing,
          ReplacementFile::Flush flush, const CopyProgress& progress) {
    File source(from, Access::read, Share::readWrite, Disposition::openExisting);
    if (!source) return false;
    const std::string target = findHostPath(to);
    if (target.empty()) return false;
    struct stat original {};
    if (fstat(source.descriptor(), &original) != 0) return hostFailure();
    struct stat old {};
    const bool replaces = stat(target.c_str(), &old) == 0;
    // Compares the files, not the paths, so another spelling, a link or a second hard link is
    // noticed as well. This has to come before the replacement is begun.
    if (replaces && isSameFile(original, old)) {
        SetLastError(ERROR_SHARING_VIOLATION);
        return false;
    }

    ReplacementFile result(to, existing);
    if (!result || !copyContent(source, result.file(), progress)) return false;
    const int made = result.file().descriptor();
    struct stat status {};
    // Only a new file takes its rights from the original; for one that is replaced they are not
    // touched here.
    if (!replaces && fstat(made, &status) == 0) {
        // Some file systems keep no rights, so a failure does not spoil the copy.
        [[maybe_unused]] const int best =
            fchmod(made, modeOfCopy(original.st_mode, status.st_mode));
    }
    // Comes after the content, since each write would set the time of change anew.
    futimens(made, timesOf(original).data());
    const auto size = static_cast<std::uint64_t>(original.st_size);
    // Progress is asked once more during the commit, with the full size, so the user can still
    // cancel there.
    return result.commit(flush, [&] { return !progress || progress(size); });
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
    // Follows links, so a link to a folder counts as one.
    struct stat status {};
    return stat(host.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

/// Whether both are one entry of a folder, found under another spelling.
bool isSameEntry(const struct stat& entry, const std::string& other) {
    struct stat status {};
    // A file with several hard links has entries that are the same file and yet separate names, so
    // being the same file proves nothing then. Folders are exempt: their link count also covers
    // their subfolders.
    const bool hasOneName = S_ISDIR(entry.st_mode) || entry.st_nlink == 1;
    return hasOneName && lstat(other.c_str(), &status) == 0 && isSameFile(entry, status);
}

/// An entry's path with the last name spelt as in another path.
std::string asSpelt(const std::string& host, std::u16string_view path) {
    // The part up to the last slash stays: "/d/a.txt" gives "/d/" and then the new name.
    return host.substr(0, host.rfind('/') + 1) + toHostName(split(path, u"\\/").back());
}

}  // namespace

bool CopyFile(std::u16string_view from, std::u16string_view to, bool overwrite,
              const CopyProgress& progress) {
    using enum ReplacementFile::Existing;
    return copy(from, to, overwrite ? replace : refuse, ReplacementFile::Flush::later, progress);
}

bool DeleteFile(std::u16string_view path) {
    const std::string host = findHostPath(path);
    if (host.empty()) return false;
    struct stat status {};
    // Looks at a link itself, so one that leads nowhere can still be deleted.
    if (lstat(host.c_str(), &status) != 0) return hostFailure(host);
    // This refuses links to folders too, which are left to RemoveDirectory.
    if (isFolder(host)) return denied();
    OpenFileClaim whole;
    if (S_ISREG(status.st_mode)) {
        if (isReadOnly(status.st_mode)) return denied();
        // Kept in a variable outside the block, so that the claim lasts until unlink is done.
        whole = claimWhole(status);
        if (!whole.granted()) return false;
    }
    return unlink(host.c_str()) == 0 || hostFailure(host);
}

bool RemoveDirectory(std::u16string_view path) {
    const std::string host = findHostPath(path);
    if (host.empty()) return false;
    // The folder behind a drive is not the drive's to lose.
    if (split(rootOf(path).rest, u"\\/").empty()) return denied();
    struct stat status {};
    if (lstat(host.c_str(), &status) != 0) return hostFailure(host);
    // rmdir fails on a link, so a link to a folder is unlinked, and the folder it leads to keeps
    // its content. A real folder must be empty.
    const bool isLink = S_ISLNK(status.st_mode) && isFolder(host);
    return (isLink ? unlink(host.c_str()) : rmdir(host.c_str())) == 0 || hostFailure(host);
}

bool MoveFile(std::u16string_view from, std::u16string_view to) {
    const std::string source = findHostPath(from);
    std::string target = findHostPath(to);
    if (source.empty() || target.empty()) return false;
    struct stat status {};
    if (lstat(source.c_str(), &status) != 0) return hostFailure(source);
    const bool isFile = S_ISREG(status.st_mode);
    // Folders and links are not claimed. The empty claim has to count as granted, or they could
    // never be moved.
    OpenFileClaim whole = isFile ? claimWhole(status) : OpenFileClaim();
    if (!whole.granted()) return false;

    // The new name finds the old one when only the case of its letters changes.
    const bool isRespelt = isSameEntry(status, target);
    // `target` is the old entry as it is spelt now, and renaming to that would change nothing.
    if (isRespelt) target = asSpelt(source, to);
    if (isRespelt ? rename(source.c_str(), target.c_str()) == 0 : renameToNew(source, target)) {
        return true;
    }
    // EXDEV means that the target is on another file system, where rename cannot go. Only regular
    // files are then copied; a folder fails. Nothing may come between the rename and this line
    // that could change errno.
    if (errno != EXDEV || !isFile) return hostFailure(target);
    // Given up first because DeleteFile claims the file whole again, and this claim would stand in
    // its way.
    whole = {};
    // Flushed at once, since the original is deleted next and the copy is then the only one. If
    // the deletion fails, both files remain and the result is false.
    return copy(from, to, ReplacementFile::Existing::refuse, ReplacementFile::Flush::now, {}) &&
           DeleteFile(from);
}

}  // namespace tovan
