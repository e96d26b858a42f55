#pragma once

#include <span>
#include <string>
#include <vector>

namespace tovan::launcher {

/// What the player takes of the files that it is given, and of what the playlists among them name.
struct PlayableMusic {
    /// Files and tracks of CDs, in their order.
    std::vector<std::u16string> songs;
    /// The first file that was left out for its type; empty for none.
    std::u16string ofOtherType;
    /// The first song that a playlist names in vain: it is gone, a stream, or on another computer.
    std::u16string missing;
    /// That playlist.
    std::u16string namedIn;
};

/// For any thread: the disks of the files may sleep.
PlayableMusic findPlayableMusic(std::span<const std::u16string> paths);

}  // namespace tovan::launcher
