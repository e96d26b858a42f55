#pragma once

#include <cstdint>
#include <ctime>
#include <source_location>

#include "launcher/foundation/mofs/path_parts.h"
#include "launcher/foundation/system_info.h"
#include "platform/base/types.h"

/// MOFS, the launcher's object model of file systems: a server has volumes, these have directory
/// entries, and an open file is a channel. Its objects answer with a code and never throw.
/// Everybody else uses FileSpec, Volume and OpenFile (file_spec.h), which do.
namespace tovan::launcher::mofs {

/// Positive codes are the system's, where none of these fits.
enum Code : int {
    kOk = 0,
    kAccessDenied = -16000,
    kFolderLocked = -16013,
    kFileLocked = -16016,
    kFileNotFound = -16019,
    kNameTooLong = -16021,
    kNameExists = -16027,
    /// Also the answer where there is no object to ask.
    kOutOfMemory = -16033,
    kNoName = -16034,
    kNotAFolder = -16039,
    kFolderNotEmpty = -16040,
    kNotInitialized = -16041,
    kNoSuchVolume = -16042,
    kVolumeLocked = -16048,
    kVolumeNotFound = -16049,
    kFileInUse = -16056,
    kNotAFile = -16062,
    kNotImplemented = -16063,
    kNotMounted = -16066,
    kParameterError = -16071,
    kNoDisk = -16073,
    kNetworkPath = -16074,
    kDiskFull = -19027,
};

/// Whether a code only says that nothing stands at a path.
constexpr bool meansAbsent(int code) {
    return code == kFileNotFound || code == kVolumeNotFound || code == kNoDisk;
}

inline constexpr int VT_NTFS = 14;
inline constexpr int ST_NT_LOCAL = 4;

TextView MOFSErrorName(int code);
TextView MOFSVolumeTypeName(int type);
TextView serverTypeName(int type);

constexpr bool IsWindowsNTA() {
    return IsWindowsNT();
}

/// Seconds since the year 2000 began here.
using Date = std::int64_t;
Date SecondsSinceTimeBase(std::time_t time);
std::time_t TimeFromTimeBase(Date seconds);

/// How every object reports what went wrong.
class BASE_COMMON {
  public:
    /// Keeps the code as the last error and returns it.
    int reportError(int code, bool quiet = false);
    int mapWin32Error(DWORD error, bool quiet = false);
    int lastError() const { return lastError_; }
    /// A quiet object writes no diagnostic lines.
    void setQuiet(bool quiet) { isQuiet_ = quiet; }

  protected:
    using Place = std::source_location;

    explicit BASE_COMMON(TextView typeName) : typeName_(typeName) {}

    /// For a call of the platform that has failed.
    int reportLastError(TextView operation, Place place = Place::current());
    int outcome(bool succeeded, TextView operation, Place place = Place::current()) {
        return succeeded ? reportError(kOk) : reportLastError(operation, place);
    }
    int notImplemented(TextView operation, Place place = Place::current());

  private:
    TextView typeName_;
    int lastError_ = kOk;
    bool isQuiet_ = false;
};

}  // namespace tovan::launcher::mofs
