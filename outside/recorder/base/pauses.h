#pragma once

#include "outside/recorder/base/blocks.h"

namespace tovan::recorder {

using ReadSound =
    std::function<void(const Track& track, std::uint32_t block, std::span<std::byte> into)>;

/// Finds the pauses that hold sound.
void listenToPauses(Disc& disc, const ReadSound& read);

}  // namespace tovan::recorder
