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
    struct stat found {};
    const bool ours = lstat(folder.c_str(), &found) == 0 && S_ISDIR(found.st_mode) &&
                      found.st_uid == getuid() && (found.st_mode & (S_IRWXG | S_IRWXO)) == 0;
    if (!ours) {
        throw std::filesystem::filesystem_error("not a folder of this user", folder,
                                                std::make_error_code(std::errc::permission_denied));
    }
    return folder;
}

std::filesystem::path runtimeFolder() {
    if (auto folder = folderFromEnvironment("XDG_RUNTIME_DIR"); !folder.empty()) return folder;
    // A program that the system's scheduler starts has no such variable, but the same folder.
    const std::string user = std::to_string(getuid());
    if (const std::filesystem::path folder = "/run/user/" + user; exists(folder)) return folder;
    return privateFolder("/dev/shm/mavelin-" + user);
}

}  // namespace tovan
