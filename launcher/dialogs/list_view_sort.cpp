/*
 * Sorts a list view by text although the compare function is given only the rows' data: the
 * constructor saves data and texts and puts each row's index in their place, Sort() compares
 * through those indexes, and the destructor restores the data.
 */
#include "launcher/dialogs/list_view_sort.h"

#include "platform/base/text.h"
#include "platform/controls/list_view.h"

namespace tovan::launcher {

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
    for (int item = 0; item < list.itemCount(); ++item) {
        // The index has travelled with its row, so it still finds the right data.
        list.setItem({.item = item, .param = rows_[list.itemParam(item)].data});
    }
}

void CSortClass::Sort(bool ascending) {
    ListView(list_).sortItems([&](LPARAM a, LPARAM b) {
        return lstrcmpi(rows_[a].text, rows_[b].text) * (ascending ? 1 : -1);
    });
}

}  // namespace tovan::launcher
