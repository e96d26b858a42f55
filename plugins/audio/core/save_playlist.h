#pragma once

#include "platform/formats/playlist.h"
#include "plugins/audio/core/recording/busy_state.h"

namespace tovan::brantor {

/// Asks where, and writes an M3U playlist. Entries without a length get it from their files, and
/// those without texts the files' tags. Answers its path; empty when there is none, which has been
/// told.
std::u16string SaveAsPlaylist(const plugin::TaskHost& host, BusyState& busy,
                              std::vector<PlaylistEntry> entries);

}  // namespace tovan::brantor
