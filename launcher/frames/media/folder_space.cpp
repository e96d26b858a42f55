#include "launcher/frames/media/folder_space.h"

#include "launcher/foundation/scoped_flag.h"
#include "platform/base/path_text.h"
#include "platform/system/chosen_folders.h"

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
    // Whoever shows an answer would else ask for the next one, without end.
    if (path == path_ && (tells_ || disk_.running())) return space_;
    if (path != path_) space_.reset();
    path_ = path;
    askAgain();
    return space_;
}

void FolderSpace::askAgain() {
    disk_.ask([folder = path_] { return spaceAround(folder); },
              [this](const std::optional<DiskSpace>& space) {
                  space_ = space;
                  const ScopedFlag telling(tells_);
                  found_();
              });
}

}  // namespace tovan::launcher
