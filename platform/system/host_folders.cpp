#include "platform/system/host_folders.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>

namespace tovan {
namespace {

std::filesystem::path folderFromEnvironment(const char* name) {
    const char* value = std::getenv(name);
    std::filesystem::path folder = value ? value : "";
    return folder.is_absolute() ? folder : std::filesystem::path();
}

std::filesystem::path home() {
    if (auto folder = folderFromEnvironment("HOME"); !folder.empty()) return folder;
    const passwd* user = getpwuid(getuid());
    return user && user->pw_dir ? user->pw_dir : "/";
}

}  // namespace

std::filesystem::path programFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path();
}

std::filesystem::path userDataFolder() {
    const auto data = folderFromEnvironment("XDG_DATA_HOME");
    return (data.empty() ? home() / ".local/share" : data) / "mavelin";
}

}  // namespace tovan
