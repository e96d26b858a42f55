#pragma once

#include <string_view>

namespace tovan::launcher {

/// What the finder looks for: the songs that the player takes, and playlists.
inline constexpr std::u16string_view kMusicPatterns[] = {
    u"*.mp3", u"*.wav", u"*.wma", u"*.mpga", u"*.m4a", u"*.wpl", u"*.asx", u"*.m3u", u"*.m3u8"};

}  // namespace tovan::launcher
