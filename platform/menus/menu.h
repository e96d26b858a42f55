#pragma once

#include <limits>
#include <span>
#include <string>

#include "platform/base/geometry.h"
#include "platform/base/handle.h"
#include "platform/system/modules.h"
#include "platform/window/procedure.h"

/// Menus: lists of commands that open where they are needed. menus/accelerators.h has the keys that
/// do the same, controls/command_bar.h a row of menus that stays in a window.
namespace tovan {

class MenuData;
using HMENU = Handle<MenuData>;
extern template class Counted<MenuData>;

struct MenuItem;

/// Copies refer to the same menu. A menu that is none has no items, and changing it does nothing.
class Menu : public Counted<MenuData> {
  public:
    using Counted::Counted;
    static Menu create();
    /// A copy of a library's menu, for the caller to change. None when the library has no such
    /// menu.
    static Menu load(HMODULE library, UINT id);

    /// From top to bottom. They may be changed, and stay where they are until one is added or
    /// removed.
    std::span<MenuItem> items() const;
    /// The first item with the number, in this menu or in those that it opens; null for none.
    MenuItem* find(UINT id) const;
    /// The menu that the item at a position opens; none when it opens none.
    Menu popupAt(int position) const;

    void insert(int position, MenuItem item) const;
    void append(MenuItem item) const;
    void removeAt(int position) const;
    /// Removes what find() finds; false when that is nothing.
    bool remove(UINT id) const;
};

struct MenuItem {
    /// What the owner is told when the item is chosen. Separators and items that open a menu may
    /// have one as well, to be found by.
    UINT id = 0;
    /// With "&" before the letter that chooses the item and, behind a tab, the keys that do.
    std::u16string text;
    /// Opens when the item is chosen.
    Menu popup = {};
    bool separator = false;
    bool enabled = true;
    bool checked = false;
    /// Stands out, as what a double click would do.
    bool isDefault = false;
    /// The menu's owner gets WM_MEASUREITEM and WM_DRAWITEM, with `data`. If it gives the item no
    /// height, the text is shown as any other.
    bool ownerDrawn = false;
    LPARAM data = 0;
};

// How TrackPopupMenu works. Both mouse buttons choose items, so TPM_RIGHTBUTTON changes nothing.
inline constexpr UINT TPM_RIGHTBUTTON = 0x0002;
/// The point lies at half the menu's height.
inline constexpr UINT TPM_VCENTERALIGN = 0x0010;
/// Keeps WM_INITMENUPOPUP and WM_MENUSELECT from the owner.
inline constexpr UINT TPM_NONOTIFY = 0x0080;
/// Returns the chosen command instead of posting it to the owner.
inline constexpr UINT TPM_RETURNCMD = 0x0100;
/// With either the menu fades in: the desktop slides no windows.
inline constexpr UINT TPM_HORNEGANIMATION = 0x0800;
inline constexpr UINT TPM_VERPOSANIMATION = 0x1000;

/// Opens the menu at a point of the screen and runs messages until the user has chosen or left it.
/// The answer is 0 when nothing was chosen.
int TrackPopupMenu(const Menu& menu, UINT flags, POINT at, HWND owner);

/// What WM_MENUSELECT tells about an item besides its number.
enum MenuSelectFlags : UINT {
    /// The number is the position of an item that opens a menu.
    MF_POPUP = 0x0010,
    MF_HILITE = 0x0080,
    MF_SYSMENU = 0x2000,
    /// All menus are closed.
    MF_CLOSED = 0xFFFF,
};

}  // namespace tovan
