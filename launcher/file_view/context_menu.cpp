/*
 * Builds the context menu of the file view for what is selected and carries out the command chosen
 * in it. selectionOf() reduces the list to one Selection bit, popupOf() takes the items whose mask
 * has that bit, and ShowContextMenu() waits for a choice and hands it to the browser or the file
 * commands. The menu is built anew for each call, so it follows the current selection and
 * clipboard.
 */
#include "launcher/file_view/context_menu.h"

#include "launcher/foundation/texts.h"
#include "launcher/suite_skin/string_ids.h"

namespace tovan::launcher::file_view {
namespace {

/// A command is also the number of its text.
constexpr std::pair<int, unsigned> kItems[] = {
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
    // The count comes first, since the lines below look only at the first selected entry.
    if (list.selectedCount() > 1) return kSeveral;
    const Entry* const entry = list.at(list.nextItem(-1, LVNI_SELECTED));
    if (!entry) return kNothing;
    return entry->isFolder() ? kOneFolder : entry->isBootImage() ? kBootImage : kOneFile;
}

FileViewMenu menuOfTheView() {
    FileViewMenu menu;
    for (const auto& [command, shownFor] : kItems) {
        menu.AddMenuItem({.command = command,
                          .text = LoadResString(command),
                          .shownFor = shownFor,
                          .isDefault = command == text::kMenuOpenFolder});
    }
    return menu;
}

// Searches depth first and passes over an ordinary item with the same command. The pointer leads
// into `items` and holds only until that vector changes.
FileViewMenuItem* findSubmenu(std::vector<FileViewMenuItem>& items, int command) {
    for (FileViewMenuItem& item : items) {
        if (!item.isSubmenu) continue;
        if (item.command == command) return &item;
        if (FileViewMenuItem* const below = findSubmenu(item.children, command)) return below;
    }
    return nullptr;
}

Menu popupOf(const std::vector<FileViewMenuItem>& items, Selection selection) {
    const Menu menu = Menu::create();
    for (const FileViewMenuItem& item : items) {
        // Paste has the mask 3, kNothing with kOneFolder; against kOneFile, which is 4, this gives
        // 0 and leaves it out.
        if (!(item.shownFor & selection)) continue;
        if (item.command == text::kMenuPaste && filesOnClipboard().empty()) continue;
        menu.append({.id = static_cast<UINT>(item.command),
                     .text = item.text,
                     .popup = item.isSubmenu ? popupOf(item.children, selection) : Menu(),
                     .separator = item.command == 0,
                     .isDefault = item.isDefault});
    }
    return menu;
}

POINT placeForKeyboard(const EntryList& list) {
    // The menu opens at the middle of the selected icon, at x 18 for one from 10 to 26. Without a
    // rectangle the empty one puts it at the list's top left corner.
    const RECT icon = list.itemRect(list.nextItem(-1, LVNI_SELECTED), LVIR_ICON).value_or(RECT());
    return ClientToScreen(list, {(icon.left + icon.right) / 2, (icon.top + icon.bottom) / 2});
}

}  // namespace

bool FileViewMenu::AddMenuItem(FileViewMenuItem item, int parent) {
    FileViewMenuItem* const submenu = findSubmenu(items_, parent);
    // No submenu can have the command 0, as the next check ensures, so a parent of 0 finds none
    // and means the top level.
    if (parent != 0 && !submenu) return false;
    if (item.command == 0 && item.isSubmenu) return false;
    (submenu ? submenu->children : items_).push_back(std::move(item));
    return true;
}

Menu FileViewMenu::BuildContextMenu(Selection selection) const {
    return popupOf(items_, selection);
}

void ShowContextMenu(HWND view, POINT screen, FolderBrowser& browser, FileCommands& commands) {
    const EntryList& list = browser.list();
    if (screen == POINT{-1, -1}) screen = placeForKeyboard(list);
    // TPM_RETURNCMD makes the call answer the chosen command instead of posting it; a dismissed
    // menu answers 0, and nothing is done.
    const int chosen = TrackPopupMenu(menuOfTheView().BuildContextMenu(selectionOf(list)),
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
