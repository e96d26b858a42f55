#pragma once

#include <optional>

#include "launcher/hubapi/interfaces/dialog_types.h"
#include "platform/com/com_ptr.h"

namespace tovan::launcher {

/// A simulated recorder has no tray that a hand can reach, so the user chooses a disc image, and
/// that is put in. `task` is the one that asks, if any: no other must have the drive. Nothing for
/// any other kind of drive.
std::optional<PromptMediaResult> promptForDiscImage(const ComPtr<IUnknown>& drive,
                                                    const GUID& task = {});

}  // namespace tovan::launcher
