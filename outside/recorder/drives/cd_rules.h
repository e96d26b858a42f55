#pragma once

#include "outside/recorder/base/blocks.h"
#include "outside/recorder/values.h"

/// What the Red and Orange Books, and libburn, ask of a recording on a real CD.
namespace tovan::recorder {

/// Whether it is beyond libburn: it has mode 2, reaches past the CD's last official block, or is to
/// be written disc-at-once with CD-Text or indexes where data and sound share a session.
bool needsMastering(const Recording& recording, const WriteOptions& options, const Disc& disc);

/// Settles the write type of the first session: afterwards the options have either kDiscAtOnce or
/// kTrackAtOnce. Unless it needs mastering, further sessions are written track-at-once, where the
/// unit makes the pauses itself: sound in a pause moves to the end of the track before. Tracks
/// under four seconds are filled up, as track_marks.h has it. Throws `doesNotFit` when the result
/// is too long, and `notPossible` when data would have to move.
void adaptToCd(Recording& recording, WriteOptions& options, const Disc& disc,
               bool writesSessionAtOnce);

}  // namespace tovan::recorder
