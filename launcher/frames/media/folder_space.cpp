#include "launcher/frames/media/folder_space.h"

#include "launcher/foundation/scoped_flag.h"
#include "platform/base/path_text.h"

namespace tovan::launcher {
namespace {

/// Not the root's space: folders of one drive may lie on different disks.
std::optional<DiskSpace> spaceAround(std::u16string folder) {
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
    disk_.ask([folder = path_] { return spaceAround(folder); },
              [this](const std::optional<DiskSpace>& space) {
                  space_ = space;
                  const ScopedFlag telling(tells_);
                  found_();
              });
    return space_;
}

}  // namespace tovan::launcher
