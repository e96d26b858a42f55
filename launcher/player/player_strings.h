#pragma once

namespace tovan::launcher::text {

inline constexpr int kNoSoundDevice = 41850;
inline constexpr int kPlayerTypes = 41851;     ///< %1: the first file that is left out
inline constexpr int kPlayerTrack = 1215;      ///< %1: its number
inline constexpr int kEntriesMissing = 41854;  ///< %1: the first of them, %2: the playlist
inline constexpr int kSongsSkipped = 41855;    ///< %1: their names, one a line

}  // namespace tovan::launcher::text
