#pragma once

#include <functional>
#include <stop_token>
#include <vector>

#include "engine/objects/drive_qv.h"

namespace tovan::engine {

struct MediaRequirement {
    NeedMediaType need{};
    /// How much room a blank disc must have.
    std::uint32_t blocks = 0;
    /// Without that much no disc is of any use, not even once it is erased. 0 where the rest can go
    /// on another.
    std::uint32_t least = 0;
    /// Whether a smaller disc is as good as none. Else the task finds out what to do about it.
    bool refusesSmaller = false;
    /// Blocks beyond the end of a CD that count as free.
    std::uint32_t overburn = 0;
    /// Discs that the task has recorded itself, so that none of them can be meant.
    std::vector<recorder::Disc> own;
};

/// Finds the disc that a task needs. A drive that changes its discs by itself is told what to put
/// in; else `ask` brings somebody to do it, and answers false when nobody will. A disc that
/// `willBeErased`, told by its reading, is taken for the blank one that it will be. Throws what
/// becomes the result of the task's start, also once the task is stopped.
recorder::Disc CheckMedia(
    Drive& drive, const MediaRequirement& required, const std::function<bool()>& ask,
    const std::stop_token& stop,
    const std::function<bool(std::uint64_t)>& willBeErased = [](std::uint64_t) { return false; });

}  // namespace tovan::engine
