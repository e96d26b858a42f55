#pragma once

#include <string>

namespace tovan::launcher {

namespace text {
inline constexpr int kDiscsBecomeImages = 41500;  ///< %1: the folder
}

/// Says that discs become image files, and where. Empty unless the simulated recorder is the only
/// one.
std::u16string imageNote();

}  // namespace tovan::launcher
