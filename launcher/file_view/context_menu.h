#pragma once

#include "launcher/file_view/file_commands.h"
#include "platform/menus/menu.h"

namespace tovan::launcher::file_view {

enum Selection : unsigned {
    kNothing = 1,
    kOneFolder = 2,
    kOneFile = 4,
    kBootImage = 8,
    kSeveral = 16
};

struct FileViewMenuItem {
    /// 0 for a separator.
    int command = 0;
    std::u16string text;
    /// Bits of Selection.
    unsigned shownFor = 0;
    bool isDefault = false;
    bool isSubmenu = false;
    std::vector<FileViewMenuItem> children = {};
};

/// All entries of the context menu, of which a selection shows some.
class FileViewMenu {
  public:
    /// `parent` is the command of a submenu at any depth, or 0 for the top level. False when there
    /// is no such submenu, or when a new one lacks a command.
    bool AddMenuItem(FileViewMenuItem item, int parent = 0);
    Menu BuildContextMenu(Selection selection) const;

  private:
    std::vector<FileViewMenuItem> items_;
};

/// Offers what can be done with the selection, and does it. The keyboard's point is (-1, -1).
void ShowContextMenu(HWND view, POINT screen, FolderBrowser& browser, FileCommands& commands);

}  // namespace tovan::launcher::file_view
