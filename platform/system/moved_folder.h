#pragma once

#include <string>

#include "platform/system/tree_walk.h"

namespace tovan {

/// A folder of the host that had another path before, as those of a disk have once that is mounted
/// elsewhere. Without paths, nothing has moved.
struct MovedFolder {
    std::string now;
    std::string before;

    /// Of anything in there; all else is where it was.
    std::string pathBefore(const std::string& path) const {
        const bool isMoved = now != before && isWithin(path, now);
        return isMoved ? before + path.substr(now.size()) : path;
    }
};

}  // namespace tovan
