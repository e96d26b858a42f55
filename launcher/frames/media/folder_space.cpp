#include "launcher/frames/media/folder_space.h"

#include "launcher/foundation/scoped_flag.h"
#include "platform/base/path_text.h"
#include "platform/system/chosen_folders.h"
#include "platform/system/mounts.h"

namespace tovan::launcher {
namespace {

/// Not the root's space: folders of one drive may lie on different disks. Where a disk is
/// unplugged, another one lies below its place.
std::optional<DiskSpace> spaceAround(std::u16string folder) {
    if (stateOfFolder(folder) == FolderState::disconnected) return std::nullopt;
    for (; !folder.empty(); folder = parentFolder(folder)) {
        if (const auto space = GetDiskFreeSpaceEx(folder)) return space;
    }
    return std::nullopt;
}

}  // namespace

std::optional<DiskSpace> FolderSpace::at(std::u16string_view path) {
    isShown_ = true;
    if (!follows_) {
        mounts_ = mountPoints();
        followMounts();
    }
    // Whoever shows an answer would else ask for the next one, without end.
    if (path == path_ && (tells_ || disk_.running())) return space_;
    if (path != path_) space_.reset();
    path_ = path;
    ask();
    return space_;
}

void FolderSpace::ask() {
    disk_.ask([folder = path_] { return spaceAround(folder); },
              [this](const std::optional<DiskSpace>& space) {
                  space_ = space;
                  const ScopedFlag telling(tells_);
                  found_();
              });
}

/// Nobody tells of a disk that is unplugged or comes back.
void FolderSpace::followMounts() {
    constexpr DWORD kLookAgain = 2000;
    follows_ = true;
    clock_.later(kLookAgain, [this] { lookAtMounts(); });
}

void FolderSpace::lookAtMounts() {
    follows_ = false;
    if (!isShown_) return;
    followMounts();
    std::set<std::string> now = mountPoints();
    if (std::exchange(mounts_, now) == now) return;
    ask();
    disksChanged_();
}

}  // namespace tovan::launcher
