#pragma once

#include "launcher/file_view/file_commands.h"

namespace tovan::launcher::file_view {

/// Offers what can be done with the selection, and does it. The keyboard's point is (-1, -1).
void ShowContextMenu(HWND view, POINT screen, FolderBrowser& browser, FileCommands& commands);

}  // namespace tovan::launcher::file_view
