#pragma once

#include <string>
#include <string_view>

#include "platform/window/window_object.h"

/// Small things of this plug-in; plugins/framework/helpers.h has those that all need.
namespace tovan::ferrow {

/// Found out by trying.
bool CanWriteToFolder(std::u16string_view folder);

/// Shows and enables a control, or hides and disables it.
void offerControl(HWND control, bool offered);

/// The launcher, as the machine's settings name it; empty when they don't.
std::u16string GetHubProgramPath();
/// Starts the launcher; false when that cannot be done.
bool RunProgram(std::u16string_view commandLine);

}  // namespace tovan::ferrow
