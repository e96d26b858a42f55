#pragma once

#include <optional>

#include "launcher/hubapi/interfaces/dialog_types.h"
#include "platform/com/com_ptr.h"

namespace tovan::launcher {

namespace text {
inline constexpr int kChooseDiscImage = 41200;
inline constexpr int kFilterDiscImages = 41201;
inline constexpr int kImageNotInserted = 41202;  ///< %1: the file
}  // namespace text

/// A simulated recorder has no tray that a hand can reach, so the user chooses a disc image, and
/// that is put in. Nothing for any other drive.
std::optional<PromptMediaResult> promptForDiscImage(const ComPtr<IUnknown>& drive);

}  // namespace tovan::launcher
