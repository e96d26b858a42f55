#pragma once

#include <string>

/// The places that every user and every installation has.
namespace tovan {

enum SpecialFolder : int {
    /// The user's documents.
    CSIDL_PERSONAL = 0x05,
    CSIDL_MYMUSIC = 0x0D,
    CSIDL_MYVIDEO = 0x0E,
    CSIDL_DESKTOPDIRECTORY = 0x10,
    CSIDL_MYPICTURES = 0x27,
    kDownloadsFolder = 0x100,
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
