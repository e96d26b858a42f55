/*
 * Offers a copy for whatever is dragged over a window, and marks the item under the pointer until
 * the drag leaves or drops. DragEnter and Drop go through DragOver, so mark and effect come from
 * one place. For a list, marked_ remembers the marked row, which markRow needs to unmark it.
 */
#include "plugins/framework/file_drop_target.h"

#include "platform/controls/list_view.h"
#include "platform/controls/tree_view.h"
#include "platform/window/input.h"

namespace tovan::plugin {

HRESULT FileDropTarget::DragEnter(IDataObject*, DWORD keys, POINT screen, DWORD* effect) {
    SetFocus(window_);
    return DragOver(keys, screen, effect);
}

HRESULT FileDropTarget::DragOver(DWORD, POINT screen, DWORD* effect) {
    mark(ScreenToClient(window_, screen));
    *effect = DROPEFFECT_COPY;
    return S_OK;
}

HRESULT FileDropTarget::DragLeave() {
    mark(std::nullopt);
    return S_OK;
}

HRESULT FileDropTarget::Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) {
    DragOver(keys, screen, effect);
    mark(std::nullopt);
    return data ? resultOf([&] { onDrop_(*data, ScreenToClient(window_, screen)); }) : E_POINTER;
}

void FileDropTarget::mark(std::optional<POINT> at) {
    if (mode_ == Mode::list) markRow(at ? markAt(*at) : Mark());
    if (mode_ == Mode::tree) {
        const TreeView tree(window_);
        tree.setDropTarget(at ? tree.hitTest(*at) : HTREEITEM());
    }
}

FileDropTarget::Mark FileDropTarget::markAt(POINT at) const {
    const ListView list(window_);
    const int row = list.hitTest(at).item;
    // Below three rows this gives row 2 with LVIS_DROPBEHIND. In an empty list it gives row -1,
    // which markRow does not touch.
    return row >= 0 ? Mark{row, LVIS_DROPHILITED} : Mark{list.itemCount() - 1, LVIS_DROPBEHIND};
}

void FileDropTarget::markRow(const Mark& mark) {
    // DragOver also comes while the pointer stays on one row, and the list then needs no change.
    if (mark == marked_) return;
    const ListView list(window_);
    if (marked_.row >= 0) list.setItemState(marked_.row, 0, marked_.state);
    if (mark.row >= 0) list.setItemState(mark.row, mark.state, mark.state);
    marked_ = mark;
}

}  // namespace tovan::plugin
