#pragma once

#include <string>

namespace tovan::launcher {

/// Has the user choose a disc image. The dialog begins in the folder in which one was last chosen,
/// for whatever task: what is in the recorder may have been recorded. Empty for none.
std::u16string chooseDiscImage();

}  // namespace tovan::launcher
