#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/drawing/icon.h"

namespace tovan {

/// How the desktop shows a kind of file. All of this belongs to the user-interface thread.
struct SHFILEINFO {
    /// "MP3 audio", or "XYZ file" for what nobody knows.
    std::u16string typeName;
    /// In the size of a line of text, with its number in ImageList::system().
    Icon icon;
    int iconIndex = 0;
    /// Folders look different while they are open.
    Icon openIcon;
    int openIconIndex = 0;
};

/// Nothing when there is neither a file nor a folder.
std::optional<SHFILEINFO> SHGetFileInfo(std::u16string_view path);
/// For a file or a folder that need not exist: its name or extension and its attributes (see
/// folders.h) tell all. Made for lists of many thousands.
const SHFILEINFO& SHGetFileInfo(std::u16string_view name, DWORD attributes);

}  // namespace tovan
