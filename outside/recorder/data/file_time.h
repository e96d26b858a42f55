#pragma once

#include <cstdint>

namespace tovan::recorder {

/// The suite counts 100-nanosecond steps since 1601, discs and the host seconds since 1970.
constexpr std::uint64_t toFileTime(std::int64_t seconds) {
    return static_cast<std::uint64_t>(seconds + 11'644'473'600) * 10'000'000;
}
constexpr std::int64_t fromFileTime(std::uint64_t time) {
    return static_cast<std::int64_t>(time / 10'000'000) - 11'644'473'600;
}

}  // namespace tovan::recorder
