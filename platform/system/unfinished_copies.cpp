#include "platform/system/unfinished_copies.h"

#include <signal.h>
#include <unistd.h>

#include <charconv>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <mutex>
#include <random>
#include <unordered_set>

#include "platform/system/held_file.h"
#include "platform/system/paths.h"

namespace tovan {
namespace {

/// What tells the writer's computer and the id of its process follow.
constexpr std::string_view kUnfinished = ".unfinished-copy-";

/// How the names begin whose process ids mean something here. Other computers write into the same
/// shares, and a sandbox counts its processes for itself.
const std::string& beginningHere() {
    static const std::string beginning = [] {
        std::error_code unknown;
        const std::string processes = std::filesystem::read_symlink("/proc/self/ns/pid", unknown);
        char place[16];
        std::snprintf(place, sizeof place, "%08x-",
                      static_cast<unsigned>(std::hash<std::string>()(machineId() + processes)));
        return std::string(kUnfinished) + place;
    }();
    return beginning;
}

/// Those that this process has given up, but could not remove.
class LeftBehind {
  public:
    void add(const std::string& path) {
        const std::lock_guard lock(mutex_);
        paths_.insert(path);
    }
    bool contains(const std::string& path) const {
        const std::lock_guard lock(mutex_);
        return paths_.contains(path);
    }

  private:
    mutable std::mutex mutex_;
    std::unordered_set<std::string> paths_;
};

LeftBehind& leftBehind() {
    static LeftBehind paths;
    return paths;
}

bool isOrphan(const std::string& path, std::string_view name) {
    const std::string& here = beginningHere();
    if (!name.starts_with(here)) return false;
    pid_t writer = 0;
    std::from_chars(name.data() + here.size(), name.data() + name.size(), writer);
    if (writer == getpid()) return leftBehind().contains(path);
    return writer > 0 && kill(writer, 0) != 0 && errno == ESRCH;
}

}  // namespace

std::string unfinishedCopyIn(const std::string& folder) {
    return folder + '/' + beginningHere() + std::to_string(getpid()) + '-';
}

std::string unfinishedCopyOf(const std::string& target) {
    const std::filesystem::path path(target);
    std::random_device random;
    char name[16];
    std::snprintf(name, sizeof name, "%08x", random());
    return unfinishedCopyIn(path.parent_path()) + name + path.extension().native();
}

bool isUnfinishedCopy(std::string_view name) {
    return name.starts_with(kUnfinished);
}

void discardUnfinishedCopy(const std::string& path) {
    if (unlink(path.c_str()) != 0) leftBehind().add(path);
}

void removeUnfinishedCopies(const std::string& folder, const std::string& sourceFolder) {
    std::error_code failed;
    for (std::filesystem::directory_iterator each(folder, failed), end; each != end;
         each.increment(failed)) {
        const std::string name = each->path().filename();
        if (!isUnfinishedCopy(name)) continue;
        const bool isCopied =
            !sourceFolder.empty() && access((sourceFolder + '/' + name).c_str(), F_OK) == 0;
        if (!isCopied && isOrphan(each->path(), name)) unlink(each->path().c_str());
    }
}

std::optional<DiskSpace> spaceForNewFiles(std::u16string_view folder) {
    if (const std::string host = findHostPath(folder); !host.empty()) removeUnfinishedCopies(host);
    return GetDiskFreeSpaceEx(folder);
}

}  // namespace tovan
