#pragma once

#include "platform/window/internal/window_data.h"
#include "platform/window/message_values.h"

/// Who has the keyboard, for the parts of the window system that decide it.
namespace tovan {

/// Makes a top-level window the one that the user works with, or the dialog that it waits for.
bool activate(HWND window, Activation how);
/// The user or the desktop has given the keyboard to another window or program.
void followActivation(WindowThread& thread);
/// The window is no longer there for the user: its focus and activation go elsewhere.
void withdrawInput(WindowData& window);
/// The window is no longer there at all.
void forgetInput(const WindowData& window);

}  // namespace tovan
