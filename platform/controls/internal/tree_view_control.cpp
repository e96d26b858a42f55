/*
 * Shows a tree as a list of rows and lets mouse, keyboard and owner select, open and close its
 * items. Handles are looked up in items_ at each request. rows_ holds the open items from top to
 * bottom and is rebuilt by rowsChanged after each insertion, deletion, opening or closing, so row
 * numbers hold only until then. select and expand lean on each other: selecting opens the items
 * around the target, and closing an item moves a selection inside it out to that item.
 */
#include "platform/controls/internal/tree_view_control.h"

#include <algorithm>
#include <utility>

#include "platform/controls/row_look.h"
#include "platform/window/input.h"

namespace tovan {

namespace {

// Without CS_DBLCLKS Windows would send no WM_LBUTTONDBLCLK, and pressTwice would not be called.
const ControlClass<TreeViewControl> kTreeViewClass({.className = u"SysTreeView32",
                                                    .style = CS_DBLCLKS});

constexpr LONG kLeastIndent = 12;

}  // namespace

const MessageMap& TreeViewControl::messages() const {
    using Tree = TreeViewControl;
    static const MessageMap map{
        {
            onRequest(TVM_INSERTITEM, &Tree::insertItem),
            onRequest(TVM_DELETEITEM, &Tree::deleteItem),
            onRequest(TVM_GETITEMTEXT, &Tree::itemText),
            onRequest(TVM_GETITEMPARAM, &Tree::itemParam),
            onRequest(TVM_GETNEXTITEM, &Tree::nextItem),
            onRequest(TVM_EXPAND, &Tree::expand),
            onRequest(TVM_GETSELECTION, &Tree::selection),
            onRequest(TVM_SELECTITEM, &Tree::select),
            onRequest(TVM_SETDROPTARGET, &Tree::setDropTarget),
            onRequest(TVM_ENSUREVISIBLE, &Tree::showItem),
            onRequest(TVM_HITTEST, &Tree::hitTest),
            onRequest(TVM_GETITEMRECT, &Tree::itemRect),
            onRequest(TVM_SETIMAGELIST, &Tree::setImageList),
            onRequest(TVM_SETITEMHEIGHT, &Tree::setRowHeight),
            onRequest(TVM_SETINDENT, &Tree::setIndent),
            onRequest(TVM_SETCOLOR, &Tree::setColor),

            on<WM_LBUTTONDOWN>(&Tree::press),
            on<WM_LBUTTONDBLCLK>(&Tree::pressTwice),
            on<WM_KEYDOWN>(&Tree::pressKey),
            on<WM_CHAR>(&Tree::type),
        },
        rowMessages(),
    };
    return map;
}

// Items

HTREEITEM TreeViewControl::insertItem(HTREEITEM parent, const TVITEM& item) {
    TreeItem* outer = items_.find(parent);
    // An unknown parent gets nothing inserted and an empty handle back; TVI_ROOT finds the
    // invisible root.
    if (!outer) return {};
    const HTREEITEM fresh = items_.insert(*outer, item).handle;
    rowsChanged();
    return fresh;
}

void TreeViewControl::deleteItem(HTREEITEM handle) {
    TreeItem* item = items_.find(handle);
    if (!item) return;
    const TreeItem* selected = items_.find(selected_);
    // A neighbour takes over, so that the keyboard keeps its place.
    if (selected_ && (selected == item || selected->isIn(*item))) select(neighbourOf(*item));
    // Looked up again because select notifies the owner, who may have deleted the item meanwhile.
    item = items_.find(handle);
    if (!item) return;
    items_.erase(*item);
    // Must follow at once, as rows_ still points to the erased items until it is rebuilt.
    rowsChanged();
}

HTREEITEM TreeViewControl::neighbourOf(const TreeItem& item) {
    if (!item.parent) return {};
    // The next sibling goes first. Otherwise it is the row above, which is the parent or the last
    // open item within the sibling before. An item without a row, or in the first one, yields an
    // empty handle there.
    if (const TreeItem* next = item.next()) return next->handle;
    const int row = rowOf(&item);
    return row > 0 ? itemAt(row - 1)->handle : HTREEITEM();
}

std::u16string TreeViewControl::itemText(HTREEITEM item) {
    const TreeItem* found = items_.find(item);
    return found ? found->text : std::u16string();
}

LPARAM TreeViewControl::itemParam(HTREEITEM item) {
    const TreeItem* found = items_.find(item);
    return found ? found->param : 0;
}

HTREEITEM TreeViewControl::nextItem(HTREEITEM from, TreeStep step) {
    const TreeItem* item = items_.find(from);
    if (!item) return {};
    // This comes before the check for a parent, so that TVI_ROOT leads to the first top item. Any
    // other step is taken as the next sibling, which the root does not have.
    if (step == TreeStep::firstChild)
        return item->children.empty() ? HTREEITEM() : item->children.front()->handle;
    if (!item->parent) return {};
    const TreeItem* found = item->next();
    return found ? found->handle : HTREEITEM();
}

void TreeViewControl::expand(HTREEITEM handle, bool expand) {
    TreeItem* item = items_.find(handle);
    // The root cannot be closed, as the list of rows begins with its children. Returning when
    // nothing changes also spares select a rebuild for each outer item that is open already.
    if (!item || !item->parent || item->expanded == expand) return;
    // The selection does not vanish in an item that closes.
    if (!expand && selected_ && items_.find(selected_)->isIn(*item)) select(handle);
    item->expanded = expand;
    rowsChanged();
}

void TreeViewControl::rowsChanged() {
    rows_ = items_.openItems();
    // Texts are measured in the control's own font. This goes over all open items at each change,
    // so filling a large open tree item by item costs more with each one.
    MemoryDC dc;
    dc.SelectFont(font());
    width_ = 0;
    for (const TreeItem* item : rows_) {
        const LONG text = dc.GetTextExtent(item->text).cx + look::kCellPadding;
        // The widest row counts, with its indent: a text that starts at 40 and is 60 wide needs
        // 100 and the padding.
        width_ = std::max(width_, textAt(*item) + text);
    }
    layOut();
    redraw();
}

TreeItem* TreeViewControl::itemAt(int row) const {
    // Rows out of range give null, so the -1 of rowOf can be passed on here.
    return row >= 0 && row < rowCount() ? rows_[static_cast<std::size_t>(row)] : nullptr;
}

int TreeViewControl::rowOf(const TreeItem* item) const {
    // Null and items in a closed branch are not among the rows and give -1.
    const auto found = std::ranges::find(rows_, item);
    return found == rows_.end() ? -1 : static_cast<int>(found - rows_.begin());
}

// Selection

void TreeViewControl::select(HTREEITEM handle) {
    const TreeItem* item = items_.find(handle);
    // Selecting the same item again sends no notification.
    if (!item || handle == selected_) return;
    // Opening the outer items has to come before rowOf, since the item has no row while one of
    // them is closed. The walk also reaches the root, which expand ignores.
    for (TreeItem* outer = item->parent; outer; outer = outer->parent) expand(outer->handle, true);
    const HTREEITEM before = std::exchange(selected_, handle);
    ensureVisible(rowOf(item));
    redraw();
    // The new selection is stored before the owner hears of it, so a handler that asks for it gets
    // the new one. item is not used after the notification, in which the owner may delete it.
    NMTREEVIEW record{.oldItem = before,
                      .oldParam = itemParam(before),
                      .newItem = handle,
                      .newParam = itemParam(handle)};
    notify(TVN_SELCHANGED, record);
}

void TreeViewControl::setDropTarget(HTREEITEM item) {
    // Only marks the item; the selection stays and nobody is notified.
    dropTarget_ = item;
    redraw();
}

void TreeViewControl::showItem(HTREEITEM item) {
    ensureVisible(rowOf(items_.find(item)));
}

HTREEITEM TreeViewControl::hitTest(POINT point) {
    const TreeItem* item = itemAt(rowAt(point));
    return item ? item->handle : HTREEITEM();
}

RECT TreeViewControl::itemRect(HTREEITEM item) {
    const int row = rowOf(items_.find(item));
    // An item inside a closed one has no row and gets an empty rectangle.
    return row < 0 ? RECT() : rowRect(row);
}

// Look

void TreeViewControl::setIndent(int indent) {
    indent_ = std::max<LONG>(indent, kLeastIndent);
    // The indent shifts the texts, so the widths are measured again; a mere redraw would keep the
    // old ones.
    rowsChanged();
}

void TreeViewControl::setImageList(const ImageList& images) {
    images_ = images;
    rowsChanged();
}

void TreeViewControl::setColor(TreeColor which, COLORREF color) {
    colors_[static_cast<std::size_t>(which)] = color;
    redraw();
}

// Mouse and keyboard

void TreeViewControl::press(unsigned, POINT point) {
    SetFocus(window());
    const int row = rowAt(point);
    const TreeItem* item = itemAt(row);
    if (!item) return;
    // The arrow opens or closes without selecting, the rest of the row selects without opening.
    if (hasArrow(*item) && arrowRect(row).contains(point)) {
        expand(item->handle, !item->expanded);
    } else {
        select(item->handle);
    }
}

void TreeViewControl::pressTwice(unsigned keys, POINT point) {
    const int row = rowAt(point);
    const TreeItem* item = itemAt(row);
    if (!item) return;
    // The second of two quick clicks arrives as a double click. On the arrow it counts as a plain
    // press, so that each click there toggles.
    if (hasArrow(*item) && arrowRect(row).contains(point)) return press(keys, point);
    expand(item->handle, !item->expanded);
}

Answer TreeViewControl::pressKey(int key, LPARAM) {
    const TreeItem* item = selected_ ? items_.find(selected_) : nullptr;
    // The keys that move between rows are tried first, and they work without a selection too, with
    // -1 as the row to start from.
    if (const auto row = rowByKey(key, rowOf(item))) {
        select(itemAt(*row)->handle);
        return 0;
    }
    if (!item) return passOn();
    // Only an item with children counts as closed; on a leaf the right arrow does nothing.
    const bool closed = !item->expanded && !item->children.empty();
    switch (key) {
        case VK_RIGHT:
            // The first press opens the item and the next one goes to its first child. The key
            // counts as used even when nothing happens.
            if (closed) {
                expand(selected_, true);
            } else if (!item->children.empty()) {
                select(item->children.front()->handle);
            }
            return 0;
        case VK_LEFT:
            // The left arrow goes the other way: it closes an open item, else selects the parent.
            // The root has an empty handle, so the selection stays on a top item.
            if (item->expanded && !item->children.empty()) {
                expand(selected_, false);
            } else if (item->parent->handle) {
                select(item->parent->handle);
            }
            return 0;
        case VK_ADD:
        case VK_SUBTRACT:
            expand(selected_, key == VK_ADD);
            return 0;
        default:
            return passOn();
    }
}

void TreeViewControl::type(char16_t letter) {
    // Control characters do not search, and a space counts only within a search that is already
    // being typed.
    if (letter < u' ' || (letter == u' ' && !search_.typing())) return;
    const int from = selected_ ? rowOf(items_.find(selected_)) : -1;
    // Only open rows are searched, starting from the selected one, or from -1 when nothing is
    // selected.
    const int row =
        search_.find(letter, from, rowCount(), [this](int each) { return itemAt(each)->text; });
    if (row >= 0) select(itemAt(row)->handle);
}

}  // namespace tovan
