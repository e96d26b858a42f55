#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/shell/special_folders.h"
#include "platform/system/known_file.h"

/// Where the launcher finds its own files, and where it may write.
namespace tovan::launcher {

/// With a backslash at its end. Everything that is installed with the program stands there.
std::u16string GetProgramFolder();
/// The user's folder for what the launcher keeps between runs. Made when it is missing.
std::u16string GetAppDataFolder();
/// Empty when the user has no such folder.
std::u16string GetSpecialFolderPath(SpecialFolder folder);

/// Folders count too, and the name may have wildcards.
bool FileExists(std::u16string_view pattern);
bool IsFolderWritable(std::u16string_view folder);
/// Where a path ends when all links are followed; the path itself when its disk does not tell.
std::u16string behindLinks(std::u16string_view path);
/// The file at a path, as its disk knows it; by its path alone when the disk does not tell.
KnownFile knownFileAt(std::u16string_view path);
/// Whether there is that much room in a folder, or for a file that is yet to be made. If not,
/// `shortfall` gets the kilobytes that lack.
bool HasFreeSpace(std::u16string_view path, std::uint64_t kilobytes,
                  std::uint64_t* shortfall = nullptr);

/// What GetTempLocation() is asked for. Plug-ins hand these numbers on.
enum TempFileType : unsigned {
    /// A new, empty file.
    TFT_TempFile = 1,
    /// A new folder, together with TFT_Unique.
    TFT_TempDir = 2,
    TFT_Unique = 4,
    /// Only a name that nothing has yet.
    TFT_DontCreate = 8,
};

/// A place for something that needs that much room: the user's folder for temporary files, another
/// of the machine's disks, or the launcher's own folder. The result is what was asked for, or the
/// folder itself with no flags; empty, with the reason in GetLastError(), when no place takes it.
std::u16string GetTempLocation(unsigned flags, std::u16string_view prefix, std::uint64_t kilobytes);

}  // namespace tovan::launcher
