#include "launcher/frames/mini/drop_target_impl.h"

namespace tovan::launcher {

bool IDropTargetImpl::Register(HWND window) {
    window_ = window;
    return SUCCEEDED(RegisterDragDrop(window, this));
}

void IDropTargetImpl::Unregister() {
    forwardTarget_ = nullptr;
    RevokeDragDrop(std::exchange(window_, {}));
}

void IDropTargetImpl::SetForwardTarget(ComPtr<IDropTarget> target, const RECT& area) {
    forwardTarget_ = std::move(target);
    area_ = area;
}

bool IDropTargetImpl::takesAt(POINT screen) const {
    return forwardTarget_ && area_.contains(ScreenToClient(window_, screen));
}

// The other target is held in each call: what it does may have the view name another.

HRESULT IDropTargetImpl::DragEnter(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) {
    // Wherever the mouse comes in: only now does the target see the data.
    if (const auto target = forwardTarget_) target->DragEnter(data, keys, screen, effect);
    if (!takesAt(screen)) *effect = DROPEFFECT_NONE;
    return S_OK;
}

HRESULT IDropTargetImpl::DragOver(DWORD keys, POINT screen, DWORD* effect) {
    const auto target = takesAt(screen) ? forwardTarget_ : nullptr;
    *effect = target ? DROPEFFECT_COPY : DROPEFFECT_NONE;
    if (target) target->DragOver(keys, screen, effect);
    return S_OK;
}

HRESULT IDropTargetImpl::DragLeave() {
    if (const auto target = forwardTarget_) target->DragLeave();
    return S_OK;
}

HRESULT IDropTargetImpl::Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) {
    if (!takesAt(screen)) {
        *effect = DROPEFFECT_NONE;
        return DragLeave();
    }
    const auto target = forwardTarget_;
    target->Drop(data, keys, screen, effect);
    return S_OK;
}

}  // namespace tovan::launcher
