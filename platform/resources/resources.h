#pragma once

#include <cstddef>
#include <map>
#include <string>
#include <vector>

#include "platform/base/geometry.h"
#include "platform/system/modules.h"

/// What the user reads and sees, by number, out of libraries in his language such as
/// "MainrENU.dll". docs/languages.md tells how such a library is written.
namespace tovan {

struct MenuItemTemplate {
    enum class Kind { command, separator, popup };

    Kind kind = Kind::command;
    UINT id = 0;
    /// With "&" before the letter that selects the item and, behind a tab, the keys that do.
    std::u16string text;
    bool grayed = false;
    bool checked = false;
    /// Of a pop-up.
    std::vector<MenuItemTemplate> items;
};

using MenuTemplate = std::vector<MenuItemTemplate>;

struct Accelerator {
    /// See window/keys.h.
    int key = 0;
    bool ctrl = false;
    bool shift = false;
    bool alt = false;
    UINT command = 0;

    friend bool operator==(const Accelerator&, const Accelerator&) = default;
};

using AcceleratorTable = std::vector<Accelerator>;

struct ControlTemplate {
    /// Any registered window class.
    std::u16string className;
    std::u16string text;
    UINT id = 0;
    DWORD style = 0;
    /// In dialog units, from the dialog's corner.
    RECT place;
    /// What a list or a combo box holds from the beginning.
    std::vector<std::u16string> entries;
};

struct DialogTemplate {
    std::u16string title;
    DWORD style = 0;
    /// Of the client area, in dialog units.
    SIZE size;
    /// In the order in which the Tab key visits them.
    std::vector<ControlTemplate> controls;
};

/// Empty when the module has no such string; that is no error.
std::u16string LoadString(HMODULE module, UINT id);

/// From the first module that has the string, out of those that were added, in their order.
std::u16string LoadString(UINT id);
void addStringModule(HMODULE module);
void removeStringModule(HMODULE module);

// Null for what the module does not have. The answers live as long as the module is loaded.
const MenuTemplate* findMenu(HMODULE module, UINT id);
const AcceleratorTable* findAccelerators(HMODULE module, UINT id);
const DialogTemplate* findDialog(HMODULE module, UINT id);

/// The file of an icon or a bitmap, as it stands in the library; empty when there is none.
std::vector<std::byte> findIcon(HMODULE module, UINT id);
std::vector<std::byte> findBitmap(HMODULE module, UINT id);

}  // namespace tovan
