#pragma once

#include "plugins/audio/core/file_types.h"
#include "plugins/audio/core/track_adder.h"

namespace tovan::brantor {

/// Tells the user what has not been added, if anything.
void reportProblems(const plugin::TaskHost& host, TrackAdder::Result result, TypeMask accepted);

}  // namespace tovan::brantor
