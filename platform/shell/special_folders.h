#pragma once

#include <string>

/// The places that every user and every installation has.
namespace tovan {

enum SpecialFolder : int {
    /// The user's documents.
    CSIDL_PERSONAL = 0x05,
    CSIDL_MYMUSIC = 0x0D,
    /// For data of programs.
    CSIDL_APPDATA = 0x1A,
    /// What would lie in the system's folders is installed in the suite's own.
    CSIDL_WINDOWS = 0x24,
    CSIDL_SYSTEM = 0x25,
    CSIDL_PROGRAM_FILES_COMMON = 0x2B,
    /// The user's home.
    CSIDL_PROFILE = 0x28,
};

/// The folder's path without a backslash at its end; empty when the user has none.
std::u16string SHGetFolderPath(SpecialFolder folder);

}  // namespace tovan
