#pragma once

#include "platform/com/com_ptr.h"
#include "platform/window/procedure.h"

/// The class "AtlAxWin71": a window whose text is a class id in braces, and which makes an object
/// of that class and keeps it. There is no window when that fails.
namespace tovan {

/// The object that such a window keeps. The window is asked by the registered message
/// "WM_ATLGETCONTROL", which adds a reference for the sender.
ComPtr<IUnknown> AtlAxGetControl(HWND host);

}  // namespace tovan
