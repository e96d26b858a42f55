#pragma once

#include "outside/codecs/media.h"

namespace tovan::codecs {

/// Whether a file that was just opened is only the beginning of one, as after a broken download.
/// For the formats whose readers take that for a shorter file.
bool isEndMissing(AVFormatContext& demuxer);

}  // namespace tovan::codecs
