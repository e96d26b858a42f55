#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/values.h"

/// What the Red and Orange Books, and libburn, ask of a recording on a real CD.
namespace tovan::recorder {

/// Settles the write type of the first session: afterwards the options have either kDiscAtOnce or
/// kTrackAtOnce. Further sessions are always written track-at-once, where the unit makes the pauses
/// itself: sound in a pause moves to the end of the track before. Tracks are padded to four
/// seconds. Throws `doesNotFit` when the result is too long.
void adaptToCd(Recording& recording, WriteOptions& options, const Disc& disc,
               bool writesSessionAtOnce);

}  // namespace tovan::recorder
