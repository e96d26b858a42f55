#pragma once

#include "platform/menus/menu.h"

namespace tovan {

/// The menu with the commands of the window itself: its items are numbered like WM_SYSCOMMAND's
/// (SC_CLOSE). It belongs to the window, which keeps what is changed in it; which commands the
/// window can follow as it stands is kept up to date.
///
/// A frame that draws its own title opens it by TrackPopupMenu and posts what was chosen to itself
/// as WM_SYSCOMMAND.
Menu GetSystemMenu(HWND window);

/// Whether the menu is the window's own.
bool isSystemMenu(HWND window, const Menu& menu);

}  // namespace tovan
