#pragma once

#include "plugins/audio/core/adding/track_adder.h"
#include "plugins/audio/core/tracks/file_types.h"

namespace tovan::brantor {

/// Tells the user what has not been added, if anything. What a project names is in the list all the
/// same: that is told only as long as it is that `project` whose list lacks any of it.
void reportProblems(const plugin::TaskHost& host, TrackAdder::Result result, TypeMask accepted,
                    TrackList::From from, const std::weak_ptr<const TrackList>& project);

}  // namespace tovan::brantor
