#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/time.h"

/// Files and folders, under the suite's own paths: "C:\..." is the root of the machine, other
/// letters stand for volumes and discs, "\\server\share\..." for the network. Names are found
/// without regard to case. What fails says why in GetLastError().
namespace tovan {

enum FileAttributes : DWORD {
    FILE_ATTRIBUTE_READONLY = 0x01,
    FILE_ATTRIBUTE_HIDDEN = 0x02,
    FILE_ATTRIBUTE_SYSTEM = 0x04,
    FILE_ATTRIBUTE_DIRECTORY = 0x10,
    FILE_ATTRIBUTE_ARCHIVE = 0x20,
    FILE_ATTRIBUTE_NORMAL = 0x80,
};

enum class Access : unsigned { read = 1, write = 2, readWrite = 3 };
/// What others may do with the file meanwhile, in every process.
enum class Share : unsigned { none = 0, read = 1, write = 2, readWrite = 3 };
enum class Disposition {
    /// Must not exist yet.
    createNew,
    /// Emptied if it exists; not touched when somebody else holds it.
    createAlways,
    openExisting,
    openAlways,
};

class File {
  public:
    File() = default;
    /// Opens the file, or none.
    File(std::u16string_view path, Access access, Share share, Disposition disposition);
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    explicit operator bool() const { return descriptor_ >= 0; }
    void close();

    /// Fewer bytes than asked for only at the end of the file; nothing when reading failed.
    std::optional<std::size_t> read(std::span<std::byte> into);
    /// All of it, or false.
    bool write(std::span<const std::byte> data);
    std::optional<std::uint64_t> position() const;
    bool seek(std::int64_t offset, int whence = 0);
    std::optional<std::uint64_t> size() const;
    bool resize(std::uint64_t size);
    std::optional<FILETIME> lastWriteTime() const;
    /// Everything written is on the disk when this returns true.
    bool flush();

  private:
    int descriptor_ = -1;
    std::u16string reserved_;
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

/// The entries that match "folder\name" or "folder\*.ext", in the order of their names; "." and
/// ".." among them. The bare root of a drive finds nothing.
std::vector<FileEntry> FindFiles(std::u16string_view pattern);

/// Nothing when there is neither a file nor a folder.
std::optional<DWORD> GetFileAttributes(std::u16string_view path);
bool SetFileAttributes(std::u16string_view path, DWORD attributes);
bool DeleteFile(std::u16string_view path);
bool CreateDirectory(std::u16string_view path);
bool RemoveDirectory(std::u16string_view path);
bool CopyFile(std::u16string_view from, std::u16string_view to, bool overwrite = true);
bool MoveFile(std::u16string_view from, std::u16string_view to, bool overwrite = false);

/// The whole file at once; nothing when it cannot be read or is larger than `limit`.
std::optional<std::vector<std::byte>> readFile(std::u16string_view path,
                                               std::uint64_t limit = 256u << 20);
/// Puts the whole file in place at once: a reader sees the old or the new content, and so does who
/// comes after a crash.
bool replaceFile(std::u16string_view path, std::span<const std::byte> content);

/// The folder for temporary files, with a backslash at its end.
std::u16string GetTempPath();
/// Makes a new, empty file in the folder and returns its path; empty when that fails.
std::u16string GetTempFileName(std::u16string_view folder, std::u16string_view prefix);

}  // namespace tovan
