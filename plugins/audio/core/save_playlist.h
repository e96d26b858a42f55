#pragma once

#include "platform/formats/playlist.h"
#include "plugins/audio/core/recording/busy_state.h"

namespace tovan::brantor {

/// Writes an M3U playlist. Entries without a length get it from their files, and those without
/// texts the files' tags. False when there is none, which has been told.
bool savePlaylist(const plugin::TaskHost& host, BusyState& busy, const std::u16string& path,
                  std::vector<PlaylistEntry> entries);

}  // namespace tovan::brantor
