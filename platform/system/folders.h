#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/time.h"

/// What stands in folders: finding, making, copying, moving and deleting files and folders. Paths
/// are those of files.h. What fails says why in GetLastError().
namespace tovan {

enum FileAttributes : DWORD {
    /// Nobody may write into it, nor delete it.
    FILE_ATTRIBUTE_READONLY = 0x01,
    /// Its name begins with a dot.
    FILE_ATTRIBUTE_HIDDEN = 0x02,
    FILE_ATTRIBUTE_SYSTEM = 0x04,
    FILE_ATTRIBUTE_DIRECTORY = 0x10,
    /// A device, a pipe or a socket: there is no content to read or to copy.
    FILE_ATTRIBUTE_DEVICE = 0x40,
    /// A file without any other attribute.
    FILE_ATTRIBUTE_NORMAL = 0x80,
    /// A link. All else that is said of it belongs to its target, if there is one. Who walks
    /// through folders must not follow it in circles.
    FILE_ATTRIBUTE_REPARSE_POINT = 0x400,
};

struct FileEntry {
    std::u16string name;
    DWORD attributes = 0;
    std::uint64_t size = 0;
    FILETIME created = 0;
    FILETIME lastAccess = 0;
    FILETIME lastWrite = 0;

    bool isFolder() const { return attributes & FILE_ATTRIBUTE_DIRECTORY; }
};

/// The entries that match "folder\name" or "folder\*.ext", as sortByPath() sorts them; "." and
/// ".." come first among them. The bare root of a drive finds nothing. An empty answer has its
/// reason in GetLastError(): ERROR_FILE_NOT_FOUND, or why the folder cannot be read.
std::vector<FileEntry> FindFiles(std::u16string_view pattern);
/// All that stands in the folder, without "." and "..". Nothing when it cannot be read.
std::optional<std::vector<FileEntry>> readFolder(std::u16string_view folder);

/// Nothing when there is neither a file nor a folder.
std::optional<DWORD> GetFileAttributes(std::u16string_view path);
/// Changes whether the file is read-only. The other attributes follow from what it is.
bool SetFileAttributes(std::u16string_view path, DWORD attributes);

/// ERROR_ALREADY_EXISTS when there is one.
bool CreateDirectory(std::u16string_view path);
/// Only an empty one, or a link to a folder.
bool RemoveDirectory(std::u16string_view path);
/// Not a file that is open somewhere or read-only. Of a link only the link.
bool DeleteFile(std::u16string_view path);

/// Hears of the bytes copied so far and stops the copy by answering false.
using CopyProgress = std::function<bool(std::uint64_t copied)>;
/// Copies content, last-write time and read-only attribute. The target is replaced once the copy is
/// whole, so a failure leaves it as it was. A file is never copied onto itself.
bool CopyFile(std::u16string_view from, std::u16string_view to, bool overwrite = true,
              const CopyProgress& progress = {});
/// Renames a file or a folder, or moves it, a file also to another disk. Never replaces anything.
bool MoveFile(std::u16string_view from, std::u16string_view to);

}  // namespace tovan
