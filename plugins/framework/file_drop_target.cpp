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
    if (mode_ == Mode::list) markRow(at ? ListView(window_).hitTest(*at).item : -1);
    if (mode_ == Mode::tree) {
        const TreeView tree(window_);
        tree.setDropTarget(at ? tree.hitTest(*at) : HTREEITEM());
    }
}

void FileDropTarget::markRow(int row) {
    if (row == markedRow_) return;
    const ListView list(window_);
    if (markedRow_ >= 0) list.setItemState(markedRow_, 0, LVIS_DROPHILITED);
    if (row >= 0) list.setItemState(row, LVIS_DROPHILITED, LVIS_DROPHILITED);
    markedRow_ = row;
}

}  // namespace tovan::plugin
