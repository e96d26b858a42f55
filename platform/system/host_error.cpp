/*
 * Translates errno values of the host into Windows error codes and leaves them in GetLastError().
 * The overload with a path first runs the plain translation, then corrects its result where errno
 * says too little.
 */
#include "platform/system/host_error.h"

#include <filesystem>

#include "platform/base/last_error.h"

namespace tovan {
namespace {

struct Meaning {
    int code;
    DWORD error;
};

constexpr Meaning kMeanings[] = {
    {ENOENT, ERROR_FILE_NOT_FOUND},
    {ENOTDIR, ERROR_PATH_NOT_FOUND},
    {ELOOP, ERROR_PATH_NOT_FOUND},
    {EACCES, ERROR_ACCESS_DENIED},
    {EPERM, ERROR_ACCESS_DENIED},
    {EISDIR, ERROR_ACCESS_DENIED},
    {EBUSY, ERROR_SHARING_VIOLATION},
    {ETXTBSY, ERROR_SHARING_VIOLATION},
    {EROFS, ERROR_WRITE_PROTECT},
    {EMFILE, ERROR_TOO_MANY_OPEN_FILES},
    {ENFILE, ERROR_TOO_MANY_OPEN_FILES},
    {ENOMEM, ERROR_NOT_ENOUGH_MEMORY},
    {ENOSPC, ERROR_DISK_FULL},
    {EDQUOT, ERROR_DISK_FULL},
    {EFBIG, ERROR_DISK_FULL},
    {EEXIST, ERROR_FILE_EXISTS},
    {ENOTEMPTY, ERROR_DIR_NOT_EMPTY},
    {EXDEV, ERROR_NOT_SAME_DEVICE},
    {ENAMETOOLONG, ERROR_FILENAME_EXCED_RANGE},
    {EINVAL, ERROR_INVALID_PARAMETER},
    {EBADF, ERROR_INVALID_HANDLE},
    {ENOEXEC, ERROR_BAD_EXE_FORMAT},
    {ENOMEDIUM, ERROR_NOT_READY},
    {ENXIO, ERROR_NOT_READY},
};

}  // namespace

bool hostFailure(int code) {
    // Stands for each code that the table does not list.
    DWORD error = ERROR_IO_DEVICE;
    for (const Meaning& meaning : kMeanings) {
        if (meaning.code == code) error = meaning.error;
    }
    SetLastError(error);
    return false;
}

bool hostFailure(const std::string& hostPath, int code) {
    hostFailure(code);
    std::error_code ignored;
    const auto folder = std::filesystem::path(hostPath).parent_path();
    // The host reports ENOENT for both cases. With "/a/b/c" and no folder "/a/b" the result
    // becomes ERROR_PATH_NOT_FOUND; if "/a/b" is there, ERROR_FILE_NOT_FOUND stays. A bare name
    // such as "c" has no parent to look at and keeps it too.
    if (code == ENOENT && !folder.empty() && !std::filesystem::is_directory(folder, ignored)) {
        SetLastError(ERROR_PATH_NOT_FOUND);
    }
    return false;
}

}  // namespace tovan
