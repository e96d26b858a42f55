#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "platform/system/files.h"

namespace tovan {

struct NewFile {
    std::u16string path;
    std::int64_t kilobytes = 0;
};

/// How much must be free on a disk for files that are made there one after the other. Each replaces
/// what has its name, which goes only when the new one is whole. Looks at the disk.
inline std::int64_t neededRoomKB(const std::vector<NewFile>& files) {
    std::int64_t taken = 0;
    std::int64_t most = 0;
    for (const NewFile& each : files) {
        taken += each.kilobytes;
        most = std::max(most, taken);
        const File replaced(each.path, Access::read, Share::readWrite, Disposition::openExisting);
        taken -= static_cast<std::int64_t>(replaced.size().value_or(0) / 1024);
    }
    return most;
}

}  // namespace tovan
