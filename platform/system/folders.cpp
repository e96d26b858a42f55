/*
 * Resolves paths with findHostPath() and turns what statx(), readdir() and chmod() say into
 * entries, attributes and last errors. When no host path is found the functions just return, so
 * the reason has to be set by then; failures of later host calls go through hostFailure(). A
 * single name, a whole folder and GetFileAttributes() all end in describe(), so they agree about
 * an entry. readFolder() is built on FindFiles() and relies on its "." entry to tell an empty
 * folder from an unreadable one.
 */
#include "platform/system/folders.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <memory>

#include "platform/base/last_error.h"
#include "platform/base/path_text.h"
#include "platform/base/sort_key.h"
#include "platform/base/text.h"
#include "platform/base/wildcards.h"
#include "platform/system/descriptor.h"
#include "platform/system/host_error.h"
#include "platform/system/host_files.h"
#include "platform/system/open_files.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

constexpr std::u16string_view kWildcards = u"*?";

FILETIME timeOf(const statx_timestamp& time) {
    return fromUnixTime(time.tv_sec, time.tv_nsec);
}

// The time of creation is not among the basic fields and has to be asked for. Whether it came is
// told by stx_mask, not by the result.
bool look(int folder, const char* name, int flags, struct statx& status) {
    return statx(folder, name, flags, STATX_BASIC_STATS | STATX_BTIME, &status) == 0;
}

/// What stands under a name of a folder that is open; false when nothing does.
bool describe(int folder, const char* name, FileEntry& entry) {
    struct statx status {};
    if (!look(folder, name, AT_SYMLINK_NOFOLLOW, status)) return false;
    const bool isLink = S_ISLNK(status.stx_mode);
    // With flags 0 the second look follows the link, and the target's kind, size and times replace
    // those of the link. For a broken link it fails and the link's own status stays, which is why
    // links are kept from counting as devices below.
    if (struct statx target{}; isLink && look(folder, name, 0, target)) status = target;

    DWORD attributes = 0;
    if (isLink) attributes |= FILE_ATTRIBUTE_REPARSE_POINT;
    if (S_ISDIR(status.stx_mode))
        attributes |= FILE_ATTRIBUTE_DIRECTORY;
    else if (!S_ISREG(status.stx_mode) && !S_ISLNK(status.stx_mode))
        attributes |= FILE_ATTRIBUTE_DEVICE;
    if (isReadOnly(status.stx_mode)) attributes |= FILE_ATTRIBUTE_READONLY;
    // The name may be a whole path. Without a slash rfind() gives npos, and npos + 1 wraps to 0,
    // so all of it is kept.
    const std::string_view last =
        std::string_view(name).substr(std::string_view(name).rfind('/') + 1);
    if (last.starts_with('.') && last != "." && last != "..") attributes |= FILE_ATTRIBUTE_HIDDEN;

    entry.attributes = attributes ? attributes : FILE_ATTRIBUTE_NORMAL;
    entry.size = S_ISREG(status.stx_mode) ? status.stx_size : 0;
    entry.lastAccess = timeOf(status.stx_atime);
    entry.lastWrite = timeOf(status.stx_mtime);
    // Not every file system remembers when a file was made.
    entry.created = status.stx_mask & STATX_BTIME ? timeOf(status.stx_btime) : entry.lastWrite;
    return true;
}

// The name in the answer is cut from the host's path, so it has the host's case and not the
// caller's.
std::vector<FileEntry> findOne(std::u16string_view path) {
    const std::string host = findHostPath(path);
    if (host.empty()) return {};
    FileEntry entry;
    if (!describe(AT_FDCWD, host.c_str(), entry)) {
        hostFailure(host);
        return {};
    }
    entry.name = fromHostName(std::string_view(host).substr(host.rfind('/') + 1));
    return {std::move(entry)};
}

/// Or the one around it.
bool isFolderItself(const FileEntry& entry) {
    return entry.name == u"." || entry.name == u"..";
}

}  // namespace

std::vector<FileEntry> FindFiles(std::u16string_view pattern) {
    // Without a separator npos + 1 is 0, and the whole pattern is the name.
    const std::size_t separator = pattern.find_last_of(u"\\/");
    const std::u16string_view name = pattern.substr(separator + 1);
    if (name.empty() || name.ends_with(u':')) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return {};
    }
    if (name.find_first_of(kWildcards) == name.npos) return findOne(pattern);

    // The separator stays on, so that "C:\*" is looked for in "C:\" and not in "C:".
    const std::u16string_view in =
        separator == pattern.npos ? u"." : pattern.substr(0, separator + 1);
    const std::string folder = findHostPath(in);
    if (folder.empty()) return {};
    const std::unique_ptr<DIR, int (*)(DIR*)> names(opendir(folder.c_str()), closedir);
    // One that may be listed but not entered would pass for an empty one.
    if (struct statx itself{}; !names || !look(dirfd(names.get()), ".", 0, itself)) {
        hostFailure(folder + '/');
        return {};
    }

    std::vector<FileEntry> found;
    const std::u16string wanted = toLower(name);
    while (true) {
        // readdir() answers null at the end as well as on failure. Only errno tells them apart,
        // and only if it was zero before the call.
        errno = 0;
        const dirent* const next = readdir(names.get());
        if (!next) break;
        FileEntry entry{.name = fromHostName(next->d_name)};
        // What has been deleted meanwhile is no longer there to be found.
        if (fitsWildcards(toLower(entry.name), wanted) &&
            describe(dirfd(names.get()), next->d_name, entry)) {
            found.push_back(std::move(entry));
        }
    }
    // Half a folder would pass for a whole one.
    if (errno != 0) {
        hostFailure();
        return {};
    }
    if (found.empty()) SetLastError(ERROR_FILE_NOT_FOUND);
    sortByPath(found, &FileEntry::name);
    // Being stable, this brings "." and ".." to the front and leaves the rest sorted.
    std::ranges::stable_partition(found, isFolderItself);
    return found;
}

std::optional<std::vector<FileEntry>> readFolder(std::u16string_view folder) {
    std::vector<FileEntry> entries = FindFiles(joinPath(folder, u"*"));
    // Even an empty folder has "." in it.
    if (entries.empty()) return std::nullopt;
    std::erase_if(entries, isFolderItself);
    return entries;
}

std::optional<DWORD> GetFileAttributes(std::u16string_view path) {
    const std::string host = findHostPath(path);
    FileEntry entry;
    if (host.empty()) return std::nullopt;
    if (describe(AT_FDCWD, host.c_str(), entry)) return entry.attributes;
    hostFailure(host);
    return std::nullopt;
}

// stat() and chmod() both follow links, so it is the target that changes.
bool SetFileAttributes(std::u16string_view path, DWORD attributes) {
    const std::string host = findHostPath(path);
    if (host.empty()) return false;
    struct stat status {};
    if (stat(host.c_str(), &status) != 0) return hostFailure(host);
    const bool readOnly = attributes & FILE_ATTRIBUTE_READONLY;
    if (readOnly == isReadOnly(status.st_mode)) return true;
    // Read-only takes the right to write from everybody, the way back gives it to the owner alone:
    // 0664 becomes 0444, then 0644. The mask below drops the bits for the kind of file.
    const mode_t mode = readOnly ? status.st_mode & ~0222u : status.st_mode | 0200u;
    return chmod(host.c_str(), mode & 07777) == 0 || hostFailure(host);
}

bool CreateDirectory(std::u16string_view path) {
    const std::string host = findHostPath(path);
    if (host.empty()) return false;
    if (mkdir(host.c_str(), 0777) == 0) return true;
    hostFailure(host);
    // Callers of this function expect another code for a taken name than those who move files.
    if (GetLastError() == ERROR_FILE_EXISTS) SetLastError(ERROR_ALREADY_EXISTS);
    return false;
}

}  // namespace tovan
