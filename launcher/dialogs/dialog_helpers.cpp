/*
 * Gives dialogs their resource library, message boxes, a sorter for list views and drawing with a
 * transparent colour. The message box functions build on each other, as do the two drawing
 * functions, where the one for bitmaps ends in DrawTransparent(). CSortClass borrows the item data
 * of a list for as long as it lives.
 */
#include "launcher/dialogs/dialog_helpers.h"

#include "launcher/core/suite.h"
#include "launcher/skin/dib_section.h"
#include "platform/base/text.h"
#include "platform/controls/list_view.h"

namespace tovan::launcher {

HMODULE languageLibrary() {
    const Suite* const suite = findSuite();
    return suite ? suite->languageLibrary() : GetModuleHandle(u"MainrENU.dll");
}

int ShowCenteredMessageBox(std::u16string_view caption, std::u16string_view text, UINT type,
                           HWND owner, std::initializer_list<std::u16string_view> buttons) {
    if (!owner) owner = GetSkinApp().GetMainWindow();
    if (IsIconic(owner)) {
        // Sent, since the box takes its place from where the owner is.
        SendMessage(owner, WM_SYSCOMMAND, SC_RESTORE);
        SetForegroundWindow(owner);
    }
    if (!(type & MB_ICONMASK)) type |= MB_ICONINFORMATION;
    return MessageBox(owner, text, caption, type, buttons);
}

int ShowAppMessageBox(std::u16string_view text, UINT type, HWND owner,
                      std::initializer_list<std::u16string_view> buttons) {
    return ShowCenteredMessageBox(GetSkinApp().GetAppName(), text, type, owner, buttons);
}

// Keeps each row's data and text in rows_ and puts the row's index in place of the data, so that
// Sort() can find the text by it. Rows must not be added or removed before the destructor has run.
CSortClass::CSortClass(HWND listView, int column) : list_(listView) {
    const ListView list(list_);
    for (int item = 0; item < list.itemCount(); ++item) {
        rows_.push_back({list.itemParam(item), list.itemText(item, column)});
    }
    // Only now: the list's owner finds texts by the rows' own data.
    for (int item = 0; item < list.itemCount(); ++item) list.setItem({.item = item, .param = item});
}

CSortClass::~CSortClass() {
    const ListView list(list_);
    // Sorting moved the indices along with the items. Rows b, C, a sorted upwards carry 2, 0, 1,
    // and each looks up its own data by that number.
    for (int item = 0; item < list.itemCount(); ++item) {
        list.setItem({.item = item, .param = rows_[list.itemParam(item)].data});
    }
}

void CSortClass::Sort(bool ascending) {
    ListView(list_).sortItems([&](LPARAM a, LPARAM b) {
        return lstrcmpi(rows_[a].text, rows_[b].text) * (ascending ? 1 : -1);
    });
}

void DrawTransparent(DC& destination, const RECT& to, const DC& source, const RECT& from,
                     COLORREF transparent) {
    // The part is stretched into a bitmap in memory first, as the transparent colour is left out
    // in a second step. If that bitmap cannot be made, nothing is drawn.
    DIBSection stretched;
    stretched.Create(to.size(), 24);
    if (!stretched) return;
    stretched.GetMemoryDC().StretchBlt({0, 0, to.width(), to.height()}, source, from);
    stretched.TransparentDraw(destination, to.origin(), transparent);
}

void DrawBitmapTransparent(DC& destination, const RECT& to, const Bitmap& bitmap,
                           COLORREF transparent) {
    // Both rectangles have the same size, so the pixels are copied one to one and the transparent
    // colour is not blended with its neighbours.
    DrawTransparent(destination, to, MemoryDC(bitmap), {0, 0, to.width(), to.height()},
                    transparent);
}

}  // namespace tovan::launcher
