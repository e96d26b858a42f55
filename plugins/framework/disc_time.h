#pragma once

#include <cstdint>

#include "platform/base/types.h"

/// Time on a CD, which counts in blocks.
namespace tovan::plugin {

inline constexpr LONG kBlocksPerSecond = 75;

constexpr LONG BlocksToSeconds(LONG blocks) {
    return blocks / kBlocksPerSecond;
}
constexpr LONG SecondsToBlocks(LONG seconds) {
    return static_cast<LONG>(std::int64_t{seconds} * kBlocksPerSecond);
}

}  // namespace tovan::plugin
