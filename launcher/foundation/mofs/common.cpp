#include "launcher/foundation/mofs/common.h"

#include <algorithm>
#include <span>

#include "launcher/foundation/errors.h"
#include "launcher/foundation/log.h"
#include "platform/base/last_error.h"
#include "platform/base/text.h"

namespace tovan::launcher::mofs {
namespace {

struct Name {
    int number;
    TextView text;
};

constexpr Name kErrors[] = {
    {kOk, u"No error"},
    {kAccessDenied, u"Access denied"},
    {kFolderLocked, u"Directory locked"},
    {kFileLocked, u"File locked"},
    {kFileNotFound, u"File not found"},
    {kNameTooLong, u"File name to long"},
    {kNameExists, u"Name already exists"},
    {kOutOfMemory, u"Out of memory"},
    {kNoName, u"No name for file"},
    {kNotAFolder, u"Not a directory"},
    {kFolderNotEmpty, u"Can't delete nonempty directory"},
    {kNotInitialized, u"not initialized"},
    {kNoSuchVolume, u"Volume not found"},
    {kVolumeLocked, u"Volume locked"},
    {kVolumeNotFound, u"Volume not found"},
    {kFileInUse, u"File in use"},
    {kNotAFile, u"Not a file"},
    {kNotImplemented, u"Not Implemented"},
    {kNotMounted, u"Volume Not Mounted"},
    {kParameterError, u"Parameter Error"},
    {kNoDisk, u"The drive has no disk in it"},
};

constexpr Name kVolumeTypes[] = {
    {1, u"VT_LOCAL"},
    {2, u"VT_SEMI_LOCAL"},
    {3, u"VT_REMOTE"},
    {4, u"VT_HFS"},
    {6, u"VT_DVD_HFS_FILE"},
    {7, u"VT_LOCAL_UNMOUNTED"},
    {8, u"VT_SEMI_LOCAL_UNMOUNTED"},
    {9, u"VT_REMOTE_UNMOUNTED"},
    {10, u"VT_UDF"},
    {11, u"VT_HFS_MOFS"},
    {12, u"VT_SHFS_MOFS"},
    {13, u"VT_FTP"},
    {VT_NTFS, u"VT_NTFS"},
    {15, u"VT_JOLIET"},
    {16, u"VT_UNIX"},
};

constexpr Name kServerTypes[] = {
    {1, u"ST_MAC_LOCAL"}, {2, u"ST_MAC_REMOTE"}, {ST_NT_LOCAL, u"ST_NT_LOCAL"},
    {5, u"ST_NT_REMOTE"}, {7, u"ST_FTP"},        {8, u"ST_IX_LOCAL"},
    {9, u"ST_FS_LOCAL"},  {11, u"ST_AV_LOCAL"},
};

TextView nameIn(std::span<const Name> names, int number, TextView unknown) {
    const auto found = std::ranges::find(names, number, &Name::number);
    return found == names.end() ? unknown : found->text;
}

// Codes that the platform has no name for, as it never raises them itself.
constexpr DWORD ERROR_OUTOFMEMORY = 14;
constexpr DWORD ERROR_LOCK_VIOLATION = 33;
constexpr DWORD ERROR_HANDLE_EOF = 38;
constexpr DWORD ERROR_HANDLE_DISK_FULL = 39;
constexpr DWORD ERROR_CALL_NOT_IMPLEMENTED = 120;
constexpr DWORD ERROR_BAD_PATHNAME = 161;
constexpr DWORD ERROR_DIRECTORY = 267;
constexpr DWORD ERROR_FILE_INVALID = 1006;
/// No medium, an unknown one, and what removable storage says of either.
constexpr DWORD kMediumErrors[] = {1112, 1785, 4300, 4303, 4308, 4315, 4318};

struct Translation {
    DWORD error;
    int code;
};

constexpr Translation kTranslations[] = {
    {ERROR_FILE_NOT_FOUND, kFileNotFound},
    {ERROR_PATH_NOT_FOUND, kFileNotFound},
    {ERROR_INVALID_NAME, kFileNotFound},
    {ERROR_ACCESS_DENIED, kAccessDenied},
    {ERROR_NOT_ENOUGH_MEMORY, kOutOfMemory},
    {ERROR_WRITE_PROTECT, kVolumeLocked},
    {ERROR_NOT_READY, kNoDisk},
    {ERROR_DISK_FULL, kDiskFull},
    {ERROR_FILE_EXISTS, kNameExists},
    {ERROR_ALREADY_EXISTS, kNameExists},
    {ERROR_INVALID_PARAMETER, kParameterError},
    {ERROR_DIR_NOT_EMPTY, kFolderNotEmpty},
    {ERROR_OUTOFMEMORY, kOutOfMemory},
    {ERROR_LOCK_VIOLATION, kFileLocked},
    {ERROR_HANDLE_EOF, kOk},
    {ERROR_HANDLE_DISK_FULL, kDiskFull},
    {ERROR_CALL_NOT_IMPLEMENTED, kNotImplemented},
    {ERROR_BAD_PATHNAME, kFileNotFound},
    {ERROR_DIRECTORY, kFileNotFound},
    {ERROR_FILE_INVALID, kVolumeNotFound},
};

std::time_t timeBase() {
    static const std::time_t base = [] {
        std::tm start{.tm_mday = 1, .tm_year = 100, .tm_isdst = -1};
        return std::mktime(&start);
    }();
    return base;
}

}  // namespace

TextView MOFSErrorName(int code) {
    return nameIn(kErrors, code, u"Unknown error");
}

TextView MOFSVolumeTypeName(int type) {
    return nameIn(kVolumeTypes, type, u"VT_MOFS_UNKNOWN");
}

TextView serverTypeName(int type) {
    return nameIn(kServerTypes, type, u"ST_SERVER_UNKNOWN");
}

Date SecondsSinceTimeBase(std::time_t time) {
    return time - timeBase();
}

std::time_t TimeFromTimeBase(Date seconds) {
    return timeBase() + seconds;
}

int BASE_COMMON::reportError(int code, bool quiet) {
    const bool isOrdinary = code == kOk || code == kFileNotFound || code == kVolumeNotFound;
    // Making an exception writes its diagnostic line.
    if (!isOrdinary && !quiet && !isQuiet_) BR_X("MFer", code, MOFSErrorName(code));
    return lastError_ = code;
}

int BASE_COMMON::mapWin32Error(DWORD error, bool quiet) {
    if (std::ranges::count(kMediumErrors, error)) return reportError(kNoDisk, quiet);
    const auto* found = std::ranges::find(kTranslations, error, &Translation::error);
    return reportError(found == std::end(kTranslations) ? static_cast<int>(error) : found->code,
                       quiet);
}

int BASE_COMMON::reportLastError(TextView operation, Place place) {
    // A failure without a reason is a failure all the same.
    const int code = mapWin32Error(GetLastError() ? GetLastError() : ERROR_IO_DEVICE);
    if (code != kFileNotFound && !isQuiet_) {
        LogMessage(u"Last_to_MOFS_Error: %s, File: %s, Line: %d, err: %d\n", operation,
                   fromUtf8(place.file_name()), place.line(), code);
    }
    return code;
}

int BASE_COMMON::notImplemented(TextView operation, Place place) {
    if (!isQuiet_) {
        DebugPrintf(
            u"Operation: \"%s\", File: \"%s\", Line: \"%d\", Date: \"%s\" Time: \"%s\" not "
            u"implemented for %s!!\n",
            operation, fromUtf8(place.file_name()), place.line(), fromUtf8(__DATE__),
            fromUtf8(__TIME__), typeName_);
    }
    return reportError(kNotImplemented);
}

}  // namespace tovan::launcher::mofs
