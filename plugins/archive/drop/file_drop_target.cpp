/*
 * Registers a window for OLE drag and drop and hands each drop to a callback. Register() has to
 * come first, as the other methods use the window, mode and callback that it stores.
 */
#include "plugins/archive/drop/file_drop_target.h"

#include "platform/controls/tree_view.h"
#include "platform/window/input.h"

namespace tovan::ferrow {

HRESULT FileDropTarget::Register(HWND window, Mode mode, OnDrop onDrop) {
    window_ = window;
    mode_ = mode;
    onDrop_ = std::move(onDrop);
    return RegisterDragDrop(window, this);
}

HRESULT FileDropTarget::DragEnter(IDataObject*, DWORD keys, POINT screen, DWORD* effect) {
    SetFocus(window_);
    return DragOver(keys, screen, effect);
}

HRESULT FileDropTarget::DragOver(DWORD, POINT, DWORD* effect) {
    *effect = DROPEFFECT_COPY;
    return S_OK;
}

HRESULT FileDropTarget::DragLeave() {
    // Only a tree view has an item marked as drop target to clear.
    if (mode_ == Mode::treeView) TreeView(window_).setDropTarget({});
    return S_OK;
}

// The callback gets the effect already set to copy and can still change it. Without data or a
// callback the drop ends with S_OK.
HRESULT FileDropTarget::Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) {
    // Never "move", or the source would delete its files.
    DragOver(keys, screen, effect);
    if (!data || !onDrop_) return S_OK;
    return resultOf(
        [&] { onDrop_(window_, *data, keys, ScreenToClient(window_, screen), effect); });
}

}  // namespace tovan::ferrow
