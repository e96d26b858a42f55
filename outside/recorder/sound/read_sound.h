#pragma once

#include <span>

#include "codec/codecs.h"
#include "outside/recorder/base/blocks.h"

namespace tovan::recorder {

/// Whole blocks from anywhere in one audio track, as they are to be heard.
void readSound(DiscReader& source, std::uint32_t block, std::span<StereoSample> into);

}  // namespace tovan::recorder
