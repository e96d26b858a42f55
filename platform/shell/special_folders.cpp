#include "platform/shell/special_folders.h"

#include <filesystem>
#include <fstream>

#include "platform/system/host_folders.h"
#include "platform/system/paths.h"
#include "platform/window/background_question.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

/// Desktops note the user's folders, under their names in his language, in lines such as
/// `XDG_MUSIC_DIR="$HOME/Musik"`.
fs::path notedFolder(const std::string& key) {
    constexpr std::string_view kHome = "$HOME";
    std::ifstream notes(movableFolder("XDG_CONFIG_HOME", ".config") / "user-dirs.dirs");
    for (std::string line; std::getline(notes, line);) {
        if (!line.starts_with(key + "=\"")) continue;
        std::string folder = line.substr(key.size() + 2);
        folder.resize(std::min(folder.rfind('"'), folder.size()));
        if (folder.starts_with(kHome)) folder.replace(0, kHome.size(), homeFolder());
        return folder;
    }
    return {};
}

/// Nothing when the user has no such folder; some say so by naming their home.
fs::path userFolder(const std::string& key, const char* usualName) {
    fs::path folder = notedFolder(key);
    if (folder.empty()) folder = homeFolder() / usualName;
    const auto isOwn = [folder] {
        std::error_code missing;
        return fs::is_directory(folder, missing) && !fs::equivalent(folder, homeFolder(), missing);
    };
    // It may be a link to a disk that sleeps, or is out of reach. It is theirs all the same.
    return askAwakeDisk(isOwn).value_or(true) ? folder : fs::path();
}

fs::path made(const fs::path& folder) {
    std::error_code failed;
    fs::create_directories(folder, failed);
    return fs::is_directory(folder, failed) ? folder : fs::path();
}

fs::path hostFolder(SpecialFolder folder) {
    switch (folder) {
        case CSIDL_PERSONAL: {
            const fs::path documents = userFolder("XDG_DOCUMENTS_DIR", "Documents");
            return documents.empty() ? homeFolder() : documents;
        }
        case CSIDL_MYMUSIC:
            return userFolder("XDG_MUSIC_DIR", "Music");
        case CSIDL_MYVIDEO:
            return userFolder("XDG_VIDEOS_DIR", "Videos");
        case CSIDL_DESKTOPDIRECTORY:
            return userFolder("XDG_DESKTOP_DIR", "Desktop");
        case CSIDL_MYPICTURES:
            return userFolder("XDG_PICTURES_DIR", "Pictures");
        case kDownloadsFolder:
            return userFolder("XDG_DOWNLOAD_DIR", "Downloads");
        case CSIDL_APPDATA:
            return made(movableFolder("XDG_DATA_HOME", ".local/share"));
        case CSIDL_WINDOWS:
        case CSIDL_SYSTEM:
        case CSIDL_PROGRAM_FILES_COMMON:
            return programFolder();
        case CSIDL_PROFILE:
            return homeFolder();
    }
    return {};
}

}  // namespace

std::u16string SHGetFolderPath(SpecialFolder folder) {
    return fromHostPath(hostFolder(folder).native());
}

}  // namespace tovan
