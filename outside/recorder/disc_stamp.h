#pragma once

#include "outside/recorder/library.h"

namespace tovan::recorder::library {

/// For those who poll: as long as this stays the same, so does what readDisc tells. It never waits
/// for the disc. 0 when only readDisc can tell.
inline constexpr Entry<std::uint64_t(Unit unit)> discStamp{191};

}  // namespace tovan::recorder::library
