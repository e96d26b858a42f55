#pragma once

#include <stop_token>

#include "platform/system/tree_walk.h"
#include "plugins/audio/core/track.h"

/// What folders of the computer hold. Any thread may call these.
namespace tovan::brantor {

/// Named like a song without being one: an AppleDouble file, or what a killed program has left.
bool isDebris(const TreeEntry& entry);
/// Fills in all that folders of the computer hold: the row's own, or those among its contents.
/// False, and it has become a problem, when its own has no music. Links to folders are not
/// followed.
bool listContents(Track& folder, Problems& problems, const std::stop_token& stop = {});

}  // namespace tovan::brantor
