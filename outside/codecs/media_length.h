#pragma once

#include "outside/codecs/media_input.h"

namespace tovan::codecs {

struct StoredLength {
    /// At the rate of the file, without the silence that encoders put around the music.
    std::int64_t samples = 0;
    /// By how much that may be wrong.
    std::int64_t tolerance = 0;
};

/// How much sound there is, or should be in a damaged file. Some files must be read from end to end
/// for an exact answer; for a `quick` one only those that would else give a wild guess.
StoredLength lengthOf(const MediaInput& input, bool quick);

}  // namespace tovan::codecs
