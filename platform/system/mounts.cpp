#include "platform/system/mounts.h"

#include <mntent.h>

#include <filesystem>
#include <set>

#include "platform/base/text.h"
#include "platform/system/host_folders.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

struct Mount {
    std::string source;
    std::string folder;
};

std::vector<Mount> allMounts() {
    std::vector<Mount> all;
    FILE* const mounts = setmntent("/proc/self/mounts", "re");
    if (!mounts) return all;
    mntent mount{};
    char line[8192];
    while (getmntent_r(mounts, &mount, line, sizeof line)) {
        all.push_back({mount.mnt_fsname, mount.mnt_dir});
    }
    endmntent(mounts);
    return all;
}

/// Of several mounts in one place the last is seen.
template <class Fits>
std::string lastMount(Fits fits) {
    std::string folder;
    for (const Mount& mount : allMounts()) {
        if (fits(mount.source)) folder = mount.folder;
    }
    return folder;
}

/// Shares that file managers open appear as "smb-share:server=nas,share=music,user=ann".
std::string shareOfDesktop(std::u16string_view server, std::u16string_view share) {
    std::u16string wanted = u"smb-share:server=";
    wanted.append(server).append(u",share=").append(share).append(u",");
    std::error_code failed;
    for (const auto& entry : fs::directory_iterator(runtimeFolder() / "gvfs", failed)) {
        const std::u16string name = fromUtf8(entry.path().filename().native()) + u',';
        if (startsWithIgnoringCase(name, wanted)) return entry.path();
    }
    return {};
}

}  // namespace

std::string mountedFolder(std::string_view device) {
    return lastMount([&](std::string_view source) { return source == device; });
}

std::string shareFolder(std::u16string_view server, std::u16string_view share) {
    std::u16string wanted = u"//";
    wanted.append(server).append(u"/").append(share);
    const std::string folder = lastMount(
        [&](std::string_view source) { return equalIgnoringCase(fromUtf8(source), wanted); });
    return folder.empty() ? shareOfDesktop(server, share) : folder;
}

std::vector<std::string> mountedDisks() {
    std::set<std::string> folders;
    for (const Mount& mount : allMounts()) {
        for (const char* const place : {"/media/", "/run/media/", "/mnt/"}) {
            if ((mount.folder + '/').starts_with(place)) folders.insert(mount.folder);
        }
    }
    std::error_code failed;
    for (const auto& share : fs::directory_iterator(runtimeFolder() / "gvfs", failed)) {
        folders.insert(share.path());
    }
    return {folders.begin(), folders.end()};
}

}  // namespace tovan
