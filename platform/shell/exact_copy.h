#pragma once

#include <sys/stat.h>

#include <chrono>
#include <cstdint>
#include <string>

#include "platform/system/folders.h"

/// The single steps of copying a tree. Paths are the host's and are taken as they are spelt; a link
/// at a target is never followed. What fails says why in GetLastError().
namespace tovan {

/// Whether the holes of a file stay holes in a copy there.
bool keepsHoles(const std::string& folder);
std::uint64_t bytesWithoutHoles(const std::string& source, const struct stat& status);
/// With its mode and time. The target appears, or is replaced, once the copy is whole. A
/// source that changes meanwhile fails with ERROR_SHARING_VIOLATION.
bool copyFileExactly(const std::string& source, const std::string& target, bool replaces,
                     const CopyProgress& progress);
/// Tells of its progress in the same way. False also when one of them cannot be read.
bool hasSameContent(const std::string& source, const std::string& target,
                    const CopyProgress& progress);
/// After a call that was to make something of that name. Where the file system has no such names,
/// it is ERROR_INVALID_NAME or, for one that is too long or in another encoding,
/// ERROR_NOT_SUPPORTED.
bool failToName(const std::string& path);
/// With the time of the original. ERROR_NOT_SUPPORTED where the file system has no symbolic links.
bool makeLink(const std::string& text, const std::string& target, const struct stat& original);
/// As far as the file system keeps them.
void setTime(const std::string& path, const struct stat& original);
void setModeAndTime(const std::string& folder, const struct stat& original);

/// How far the time of a file in that folder may be from the one that it was given: two seconds on
/// FAT, nothing on most others.
std::chrono::nanoseconds timeGranularity(const std::string& folder);
/// Whether a folder takes two spellings of a name for the same.
bool isOneName(const std::string& folder, const std::string& name, const std::string& other);

}  // namespace tovan
