#pragma once

#include <optional>

#include "launcher/hubapi/interfaces/dialog_types.h"
#include "platform/com/com_ptr.h"

namespace tovan::launcher {

/// A simulated recorder has no tray that a hand can reach, so the user chooses a disc image, and
/// that is put in. Nothing for any other drive.
std::optional<PromptMediaResult> promptForDiscImage(const ComPtr<IUnknown>& drive);

}  // namespace tovan::launcher
