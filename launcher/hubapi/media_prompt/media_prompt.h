#pragma once

#include <string>
#include <string_view>

#include "engine/interfaces/engine_types.h"
#include "launcher/hubapi/interfaces/dialog_types.h"
#include "platform/com/unknown.h"

namespace tovan::launcher {

/// Asks for a disc that suits, and opens the tray for it. Where a blank disc is needed and the one
/// in the drive can be erased, that is offered first. `task` is the one that asks. Throws
/// E_INVALIDARG for what is no drive.
PromptMediaResult promptForMedia(IUnknown* drive, NeedMediaType needed,
                                 std::u16string_view pluginText = {}, const GUID& task = {});

/// Whether it would offer to erase the disc that is in the drive. Throws likewise.
bool erasingWouldDo(IUnknown* drive, NeedMediaType needed);

/// What it asks first where the plug-in has no text, whatever is in the drive. Empty for what is no
/// drive.
std::u16string textOfPrompt(IUnknown* drive, NeedMediaType needed);

}  // namespace tovan::launcher
