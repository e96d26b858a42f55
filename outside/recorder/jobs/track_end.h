#pragma once

#include "outside/recorder/base/blocks.h"

/// A data track of a CD that was written track-at-once ends with two blocks of run-out, which no
/// unit can read, though it counts them. Here they are empty, unless a file lies in them.
namespace tovan::recorder {

void readTrack(DiscReader& disc, const Track& track, std::uint32_t block,
               std::span<std::byte> into);

/// The same for raw blocks of mode 2.
void readRawTrack(DiscReader& disc, const Track& track, std::uint32_t block,
                  std::span<std::byte> into);

}  // namespace tovan::recorder
