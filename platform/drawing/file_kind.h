#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tovan {

/// What the desktop knows of a kind of files.
struct FileKind {
    /// In the user's words, such as "MP3 audio"; empty when there is nothing to say.
    std::u16string description;
    /// Names for IconTheme, from the one that is most its own to the most general.
    std::vector<std::string> icons;

    /// Of a file with that name; nothing is read.
    static FileKind of(std::u16string_view fileName);
    static FileKind ofFolders();
};

}  // namespace tovan
