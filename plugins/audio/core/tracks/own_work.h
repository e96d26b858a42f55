#pragma once

#include "plugins/audio/core/tracks/track_list.h"

namespace tovan::brantor {

/// What goes with these rows and would not come back with their songs, as lines for the user. Only
/// for that does anybody ask before rows are removed.
std::vector<std::u16string> ownWorkIn(const plugin::TaskHost& host, const Compilation& disc,
                                      const TrackList& list, const std::vector<int>& rows);

}  // namespace tovan::brantor
