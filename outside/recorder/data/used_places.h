#pragma once

#include "outside/recorder/base/blocks.h"

/// Whether something lies on a medium that can be written anywhere, and so has no table of
/// contents. Nobody can read all of it: these are the places at which file systems, partition
/// tables and files would show. Erasing such a disc clears them.
namespace tovan::recorder {

/// What a unit corrects together, and loses together: one place.
inline constexpr std::uint32_t kPlace = 16;

/// The first blocks of those places that hold something, in order; no more than `most`. One that
/// cannot be read counts too, unless nothing behind it can: units also refuse to read what was
/// never written.
std::vector<std::uint32_t> usedPlaces(DiscReader& reader, std::uint32_t capacity,
                                      std::size_t most = SIZE_MAX);

}  // namespace tovan::recorder
