#pragma once

/// What a start has to tell, in the language library. %1 is the product.
namespace tovan::launcher::text {

inline constexpr int kOtherLauncherSilent = 41120;
inline constexpr int kPathTooLongToHandOver = 41121;  ///< %2: the file
inline constexpr int kNoDisplay = 41122;
inline constexpr int kPluginsMissing = 41123;  ///< %2: their names
inline constexpr int kSchedulesUnreadable = 41124;
inline constexpr int kOpenOnOtherDisplay = 41127;

}  // namespace tovan::launcher::text
