/*
 * Finds the host folder where a path of the suite starts and what follows it. Two leading
 * backslashes lead to the shares, a colon in second place to the volumes; the rest gets the
 * default root without a folder. The rest of the path is a view into the caller's text, which must
 * outlive the result.
 */
#include "platform/system/path_root.h"

#include <algorithm>

#include "platform/system/mounts.h"

namespace tovan {
namespace {

constexpr std::u16string_view kSeparators = u"\\/";

/// Takes the first name off a path, and the separator behind it.
std::u16string_view takeName(std::u16string_view& path) {
    const std::u16string_view name = path.substr(0, path.find_first_of(kSeparators));
    // A last name has no separator behind it, so the removal is held to what is left.
    path.remove_prefix(std::min(name.size() + 1, path.size()));
    return name;
}

PathRoot shareRoot(std::u16string_view path) {
    path.remove_prefix(2);
    const std::u16string_view server = takeName(path);
    const std::u16string_view share = takeName(path);
    std::string folder;
    if (!server.empty() && !share.empty()) folder = shareFolder(server, share);
    const DriveType type = folder.empty() ? DRIVE_NO_ROOT_DIR : DRIVE_REMOTE;
    return {.type = type, .folder = std::move(folder), .rest = path};
}

}  // namespace

PathRoot rootOf(std::u16string_view path) {
    if (path.starts_with(u"\\\\")) return shareRoot(path);
    if (path.size() >= 2 && path[1] == u':') {
        auto volume = findVolume(path[0]);
        // "D:name" would count from a current folder of that drive, which does not exist.
        const bool complete = path.size() == 2 || kSeparators.find(path[2]) != kSeparators.npos;
        if (!complete) return {};
        // This root has a type but no folder, so that toHostPath() reports ERROR_NOT_READY, not
        // ERROR_PATH_NOT_FOUND.
        if (!volume && unpluggedUnit(path)) volume = Volume{.type = DRIVE_CDROM};
        if (!volume) return {};
        return {.type = volume->type,
                .folder = std::move(volume->folder),
                .label = std::move(volume->label),
                .capacity = volume->capacity,
                .rest = path.substr(2)};
    }
    return {};
}

}  // namespace tovan
