#include "launcher/file_view/context_menu.h"

#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"
#include "platform/menus/menu.h"

namespace tovan::launcher::file_view {
namespace {

enum Selection : unsigned {
    kNothing = 1,
    kOneFolder = 2,
    kOneFile = 4,
    kBootImage = 8,
    kSeveral = 16
};

struct FileViewMenuItem {
    /// Also the number of its text; 0 for a separator.
    int command;
    unsigned shownFor;
};

constexpr FileViewMenuItem kItems[] = {
    {text::kMenuOpenFolder, kOneFolder},
    {0, kOneFolder},
    {text::kMenuAddFiles, kNothing | kOneFolder},
    {text::kMenuAddFolder, kNothing | kOneFolder},
    {text::kMenuNewFolder, kNothing},
    {text::kMenuRemove, kOneFolder | kOneFile | kBootImage | kSeveral},
    {text::kMenuRename, kOneFolder | kOneFile},
    {text::kMenuPaste, kNothing | kOneFolder},
};

Selection selectionOf(const EntryList& list) {
    if (list.selectedCount() > 1) return kSeveral;
    const Entry* const entry = list.at(list.nextItem(-1, LVNI_SELECTED));
    if (!entry) return kNothing;
    return entry->isFolder() ? kOneFolder : entry->isBootImage() ? kBootImage : kOneFile;
}

Menu BuildContextMenu(Selection selection) {
    const Menu menu = Menu::create();
    for (const auto& [command, shownFor] : kItems) {
        if (!(shownFor & selection)) continue;
        if (command == text::kMenuPaste && filesOnClipboard().empty()) continue;
        menu.append({.id = static_cast<UINT>(command),
                     .text = LoadResString(command),
                     .separator = command == 0,
                     .isDefault = command == text::kMenuOpenFolder});
    }
    return menu;
}

POINT placeForKeyboard(const EntryList& list) {
    const RECT icon = list.itemRect(list.nextItem(-1, LVNI_SELECTED), LVIR_ICON).value_or(RECT());
    return ClientToScreen(list, {(icon.left + icon.right) / 2, (icon.top + icon.bottom) / 2});
}

}  // namespace

void ShowContextMenu(HWND view, POINT screen, FolderBrowser& browser, FileCommands& commands) {
    const EntryList& list = browser.list();
    if (screen == POINT{-1, -1}) screen = placeForKeyboard(list);
    const int chosen = TrackPopupMenu(BuildContextMenu(selectionOf(list)),
                                      TPM_RETURNCMD | TPM_RIGHTBUTTON, screen, view);
    const std::u16string target = commands.GetTargetFolder(list.chosenRow());
    switch (chosen) {
        case text::kMenuOpenFolder:
            return browser.OpenSelected();
        case text::kMenuAddFiles:
            return commands.BrowseAndAddFiles(target);
        case text::kMenuAddFolder:
            return commands.BrowseAndAddFolder(target);
        case text::kMenuNewFolder:
            return commands.NewFolder(target);
        case text::kMenuRemove:
            return commands.DeleteSelected();
        case text::kMenuRename:
            return commands.BeginRename();
        case text::kMenuPaste:
            return commands.PasteFiles(target);
    }
}

}  // namespace tovan::launcher::file_view
