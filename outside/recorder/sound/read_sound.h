#pragma once

#include <span>

#include "codec/audio.h"
#include "outside/recorder/base/blocks.h"
#include "outside/recorder/sound/emphasis.h"

namespace tovan::recorder {

/// Takes pre-emphasis off the sound from that block on. It has settled on the block before, as a
/// player's has, so that pieces and tracks join without a click.
Emphasis deEmphasisFrom(DiscReader& source, const Disc& disc, std::uint32_t block);

/// Whole blocks from anywhere in one audio track, as they are to be heard.
void readSound(DiscReader& source, std::uint32_t block, std::span<StereoSample> into);

}  // namespace tovan::recorder
