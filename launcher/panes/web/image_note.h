#pragma once

#include <string>

namespace tovan::launcher {

namespace text {
inline constexpr int kDiscsBecomeImages = 41500;        ///< %1: the folder
inline constexpr int kImagesForForbiddenDrive = 41501;  ///< %1: the folder
inline constexpr int kNoPlaceForImages = 41502;         ///< %1: the folder
}  // namespace text

/// Says that discs become image files, where, and why, or that even this cannot be. Empty when
/// there is a real recorder.
std::u16string imageNote();

}  // namespace tovan::launcher
