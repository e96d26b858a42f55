#include "platform/system/paths.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>

#include "platform/base/last_error.h"
#include "platform/base/text.h"
#include "platform/system/folder_names.h"
#include "platform/system/path_list.h"
#include "platform/system/path_root.h"

namespace tovan {
namespace {

namespace fs = std::filesystem;

bool exists(const std::string& hostPath) {
    struct stat ignored {};
    return lstat(hostPath.c_str(), &ignored) == 0;
}

std::string joined(std::string folder, std::string_view name) {
    if (!folder.ends_with('/')) folder += '/';
    return folder.append(name);
}

/// Whether a path starts from a drive or a share, not from the current folder.
bool isComplete(std::u16string_view path) {
    return path.starts_with(u"\\\\") || (path.size() > 1 && path[1] == u':');
}

/// The names of a path, without "." and "..".
std::vector<std::u16string_view> plainNames(std::u16string_view path) {
    std::vector<std::u16string_view> names;
    for (const std::u16string_view name : split(path, u"\\/")) {
        if (name == u"..") {
            if (!names.empty()) names.pop_back();
        } else if (name != u".") {
            names.push_back(name);
        }
    }
    return names;
}

using PathNames = std::vector<std::u16string_view>;

std::string asWritten(std::string folder, const PathNames& names) {
    for (const std::u16string_view name : names)
        folder = joined(std::move(folder), toHostName(name));
    return folder;
}

std::string asFound(std::string folder, const PathNames& names) {
    if (std::string exact = asWritten(folder, names); exists(exact)) return exact;
    bool known = true;
    for (const std::u16string_view name : names) {
        std::string next = joined(folder, toHostName(name));
        if (known && !exists(next)) {
            const std::string other = findHostName(folder, name);
            known = !other.empty();
            if (known) next = joined(folder, other);
        }
        folder = std::move(next);
    }
    return folder;
}

/// `spell` makes the host's path of the folder where it starts and the names that follow.
std::string onHost(std::u16string_view path, std::string (*spell)(std::string, const PathNames&)) {
    // The host would take the path to end there, and mean another file.
    if (path.empty() || path.find(u'\0') != path.npos) {
        SetLastError(ERROR_INVALID_NAME);
        return {};
    }
    if (!isComplete(path)) return onHost(fromHostPath(".").append(u"\\").append(path), spell);
    PathRoot root = rootOf(path);
    if (root.folder.empty()) {
        SetLastError(root.type == DRIVE_NO_ROOT_DIR ? ERROR_PATH_NOT_FOUND : ERROR_NOT_READY);
        return {};
    }
    return spell(std::move(root.folder), plainNames(root.rest));
}

/// Absolute and without "." and "..". Behind a link ".." is not where it seems to be, so that the
/// host has to follow the path.
fs::path plainHostPath(std::string_view path) {
    std::error_code failed;
    fs::path full = fs::absolute(path, failed);
    const bool climbs = std::find(full.begin(), full.end(), "..") != full.end();
    full = climbs ? fs::weakly_canonical(full, failed) : full.lexically_normal();
    return full.has_filename() ? full : full.parent_path();
}

/// The volume with the innermost folder around a host path.
Volume volumeAround(const std::string& path, const std::vector<Volume>& all) {
    Volume nearest{.letter = u'C', .folder = "/"};
    for (const Volume& volume : all) {
        const std::string& folder = volume.folder;
        const bool inside = path.starts_with(folder) &&
                            (path.size() == folder.size() || path[folder.size()] == '/');
        if (inside && folder.size() > nearest.folder.size()) nearest = volume;
    }
    return nearest;
}

std::u16string onVolumes(std::string_view path, const std::vector<Volume>& all) {
    if (path.empty()) return {};
    const std::string full = plainHostPath(path);
    const Volume volume = volumeAround(full, all);
    std::u16string result{volume.letter, u':'};
    for (const fs::path& name : fs::path(full.substr(volume.folder.size()))) {
        if (name != "/") result.append(u"\\").append(fromHostName(name.native()));
    }
    return result.size() == 2 ? result + u'\\' : result;
}

}  // namespace

std::u16string fromHostPath(std::string_view path) {
    return onVolumes(path, volumes());
}

std::vector<std::u16string> fromHostPaths(std::span<const std::string> paths) {
    const std::vector<Volume> all = volumes();
    std::vector<std::u16string> result;
    for (const std::string& path : paths) result.push_back(onVolumes(path, all));
    return result;
}

std::string toHostPath(std::u16string_view path) {
    return onHost(path, asWritten);
}

std::string findHostPath(std::u16string_view path) {
    return onHost(path, asFound);
}

}  // namespace tovan
