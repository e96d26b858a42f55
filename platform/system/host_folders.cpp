#include "platform/system/host_folders.h"

#include <dlfcn.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>

namespace tovan {
namespace {

std::filesystem::path folderFromEnvironment(const char* name) {
    const char* value = std::getenv(name);
    std::filesystem::path folder = value ? value : "";
    return folder.is_absolute() ? folder : std::filesystem::path();
}

/// Whether it is there, and the user's alone.
bool isOwnFolder(const std::filesystem::path& folder) {
    struct stat found {};
    return lstat(folder.c_str(), &found) == 0 && S_ISDIR(found.st_mode) &&
           found.st_uid == getuid() && (found.st_mode & (S_IRWXG | S_IRWXO)) == 0;
}

}  // namespace

std::filesystem::path programFolder() {
    // This library stands there, whichever program uses it.
    static const int here = 0;
    Dl_info library{};
    dladdr(&here, &library);
    return std::filesystem::canonical(library.dli_fname).parent_path();
}

std::filesystem::path homeFolder() {
    if (auto folder = folderFromEnvironment("HOME"); !folder.empty()) return folder;
    const passwd* user = getpwuid(getuid());
    return user && user->pw_dir ? user->pw_dir : "/";
}

std::filesystem::path movableFolder(const char* variable, const char* nameAtHome) {
    const auto folder = folderFromEnvironment(variable);
    return folder.empty() ? homeFolder() / nameAtHome : folder;
}

std::filesystem::path userDataFolder() {
    return movableFolder("XDG_DATA_HOME", ".local/share") / "mavelin";
}

std::filesystem::path discImageFolder() {
    return homeFolder() / "Disc Images";
}

std::filesystem::path privateFolder(const std::filesystem::path& folder) {
    mkdir(folder.c_str(), S_IRWXU);
    if (!isOwnFolder(folder)) {
        throw std::filesystem::filesystem_error("not a folder of this user", folder,
                                                std::make_error_code(std::errc::permission_denied));
    }
    return folder;
}

std::filesystem::path runtimeFolder() {
    // After "su" the variable names the other user's. A program that the system's scheduler starts
    // has none, but the same folder.
    const std::filesystem::path usual = "/run/user/" + std::to_string(getuid());
    for (const auto& folder : {folderFromEnvironment("XDG_RUNTIME_DIR"), usual}) {
        if (isOwnFolder(folder)) return folder;
    }
    // In a place for everybody another user could take the name.
    const std::filesystem::path data = userDataFolder();
    create_directories(data);
    return privateFolder(data / "runtime");
}

}  // namespace tovan
