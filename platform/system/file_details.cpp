/*
 * Carries out calls on files through the host's own functions. Most go through onHost(), which
 * finds the host's path, runs the call and reports a failure, so a lambda given to it has to leave
 * `errno` as the failed call set it. Named streams are stored as extended attributes in the
 * "user." namespace, and an absent one counts as empty, not as an error.
 */
#include "platform/system/file_details.h"

#include <fcntl.h>
#include <linux/limits.h>
#include <sys/statvfs.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <filesystem>

#include "platform/system/host_error.h"
#include "platform/system/host_files.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

timespec hostTime(std::optional<FILETIME> time) {
    if (!time) return {.tv_nsec = UTIME_OMIT};
    // A step is 100 nanoseconds, so a remainder of 2'500'000 steps becomes 250'000'000
    // nanoseconds, a quarter of a second.
    return {toUnixTime(*time), static_cast<long>(*time % kFileTimeStepsPerSecond * 100)};
}

std::string attributeOf(std::string_view stream) {
    return std::string("user.").append(stream);
}

/// `call` gets the host's path and answers as the host does.
bool onHost(std::u16string_view path, auto call) {
    // An empty path ends it before the call is made. Zero and above count as success, which suits
    // calls that answer with a size as well.
    const std::string host = findHostPath(path);
    return !host.empty() && (call(host.c_str()) >= 0 || hostFailure(host));
}

bool meansNoStream(int error) {
    return error == ENODATA || error == ENOTSUP;
}

}  // namespace

bool SetFileTime(std::u16string_view path, std::optional<FILETIME> lastAccess,
                 std::optional<FILETIME> lastWrite) {
    // utimensat() expects the access time first and the write time second.
    const timespec times[] = {hostTime(lastAccess), hostTime(lastWrite)};
    return onHost(path, [&](const char* host) { return utimensat(AT_FDCWD, host, times, 0); });
}

bool SetCurrentDirectory(std::u16string_view path) {
    return onHost(path, chdir);
}

std::optional<std::uint64_t> volumeSerialNumber(std::u16string_view path) {
    struct statvfs disk {};
    if (!onHost(path, [&](const char* host) { return statvfs(host, &disk); })) return std::nullopt;
    return disk.f_fsid;
}

bool CreateSymbolicLink(std::u16string_view link, std::u16string_view target) {
    // The link gets the target's host path as its text, unlike in copyLink(), where the text is
    // taken over unread.
    const std::string text = findHostPath(target);
    return !text.empty() &&
           onHost(link, [&](const char* host) { return symlink(text.c_str(), host); });
}

bool copyLink(std::u16string_view link, std::u16string_view copy) {
    std::error_code failed;
    const fs::path text = fs::read_symlink(findHostPath(link), failed);
    if (failed) return hostFailure(failed.value());
    return onHost(copy, [&](const char* host) { return symlink(text.c_str(), host); });
}

std::optional<std::u16string> finalPath(std::u16string_view path) {
    std::error_code failed;
    const fs::path end = fs::canonical(findHostPath(path), failed);
    if (!failed) return fromHostPath(end.native());
    hostFailure(failed.value());
    return std::nullopt;
}

bool liesWithin(std::u16string_view path, std::u16string_view top) {
    struct stat outer {};
    if (stat(findHostPath(top).c_str(), &outer) != 0) return false;
    std::error_code failed;
    // Climbs from the path to the root and compares the files themselves, so other names for `top`
    // are found too. For "/a/b/c" it tries that, "/a/b", "/a" and "/". Parts that do not exist
    // fail in stat() and are passed over. If the path cannot be resolved, `at` is empty and the
    // loop ends at once.
    for (fs::path at = fs::weakly_canonical(findHostPath(path), failed);; at = at.parent_path()) {
        struct stat here {};
        if (stat(at.c_str(), &here) == 0 && isSameFile(here, outer)) return true;
        if (!at.has_relative_path()) return false;
    }
}

bool keepsStreams(std::u16string_view path) {
    // With a size of 0 the call copies nothing. ENODATA means that attributes work here and this
    // one is not set.
    return getxattr(findHostPath(path).c_str(), attributeOf("probe").c_str(), nullptr, 0) >= 0 ||
           errno == ENODATA;
}

std::optional<std::vector<std::byte>> readStream(std::u16string_view path, std::string_view name) {
    // The buffer has the largest size that Linux allows for a value, so one call is enough and the
    // size cannot change between two.
    std::vector<std::byte> content(XATTR_SIZE_MAX);
    const bool isRead = onHost(path, [&](const char* host) {
        const ssize_t size =
            getxattr(host, attributeOf(name).c_str(), content.data(), content.size());
        // An absent stream gives 0 and an empty buffer, so the caller can tell it from a failure,
        // which gives nothing.
        if (size < 0 && !meansNoStream(errno)) return -1;
        content.resize(size < 0 ? 0 : size);
        return 0;
    });
    if (!isRead) return std::nullopt;
    return content;
}

bool writeStream(std::u16string_view path, std::string_view name,
                 std::span<const std::byte> content) {
    const std::string attribute = attributeOf(name);
    return onHost(path, [&](const char* host) {
        // Removing what is not there succeeds, also where the file system has no attributes at
        // all.
        if (content.empty()) {
            return removexattr(host, attribute.c_str()) == 0 || meansNoStream(errno) ? 0 : -1;
        }
        return setxattr(host, attribute.c_str(), content.data(), content.size(), 0);
    });
}

}  // namespace tovan
