#pragma once

/// The messages of the language library about a faulty skin, for TovanUIErr.
namespace tovan::launcher::skin_error {

// An entry of the package
inline constexpr int kDamaged = 6003;
inline constexpr int kWrongChecksum = 6004;
inline constexpr int kUnpackingFailed = 6005;

// A colour
inline constexpr int kNoRed = 6006;
inline constexpr int kNoBlue = 6007;
inline constexpr int kNoGreen = 6008;

// A picture
inline constexpr int kNoFile = 6009;
inline constexpr int kNoPicture = 6011;
inline constexpr int kMissingPicture = 6012;

inline constexpr int kSkinNotLoaded = 7500;

}  // namespace tovan::launcher::skin_error
