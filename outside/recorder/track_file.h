#pragma once

#include <string>

#include "codec/audio.h"

namespace tovan::recorder {

/// What a track of a disc becomes.
struct TrackFile {
    std::u16string path;
    /// Whether it takes the place of what has its name, even of a protected file. Else that stays,
    /// and the new one gets a number.
    bool replaces = false;
    EncoderChoice choice;
    AudioTags tags;
};

}  // namespace tovan::recorder
