#pragma once

#include "platform/window/notifications.h"
#include "platform/window/procedure.h"

namespace tovan::launcher {

// How controls talk to the windows around them.

/// Sends WM_COMMAND with the control's id.
void sendCommandToParent(HWND control, int code);
/// Fills in the header of the record and sends it as WM_NOTIFY.
LRESULT notifyParent(HWND control, int code, NMHDR& record);

/// For a control that takes all keys: does what the Tab key would have done. The top-level window
/// is asked, since a container would only go round among its own children.
void passFocusOn(HWND control, bool backwards);

/// A number on its way in a message. The receiver owns it and frees it, as takeValue() does.
LPARAM newValue(double value);
double takeValue(LPARAM block);

}  // namespace tovan::launcher
