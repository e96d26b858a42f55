#pragma once

/// Texts that only the file view has.
namespace tovan::launcher::text {

inline constexpr int kNameWithSemicolon = 41710;
inline constexpr int kRenameRefused = 41711;  ///< %1: the old name
inline constexpr int kRemoveRefused = 41712;  ///< %1: the first that stays
inline constexpr int kNewFolderRefused = 41713;
inline constexpr int kAskRemoveFromDisc = 41714;
inline constexpr int kAskReplaceFileIn = 41715;  ///< %1: the file, %2: its folder
inline constexpr int kAskRemoveRecorded = 41716;

}  // namespace tovan::launcher::text
