#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "outside/codecs/media.h"

namespace tovan::codecs {

/// The description of an MP4 file's tracks with edit lists that are exact to the sample. They tell
/// which part of a track is played, in units of the whole film, mostly milliseconds, which FFmpeg
/// would take at their word. None if no sound has such a list.
std::optional<CorrectedBytes> exactEdits(File& file);

/// The tag in which some MP4 files tell how much music they hold, without the silence around it.
inline constexpr char kMusicTag[] = "iTunSMPB";
/// In samples; 0 if it doesn't tell.
std::int64_t musicToldBy(const std::string& tag);

}  // namespace tovan::codecs
