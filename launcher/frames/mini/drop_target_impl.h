#pragma once

#include "platform/com/object.h"
#include "platform/shell/drag_drop.h"

namespace tovan::launcher {

/// Takes drops on one part of a window, and leaves to another target what they mean.
class IDropTargetImpl final : public ComObject<IDropTarget> {
  public:
    bool Register(HWND window);
    void Unregister();
    /// `area` is in the window's client coordinates. Without a target nothing is taken.
    void SetForwardTarget(ComPtr<IDropTarget> target, const RECT& area);

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragOver(DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragLeave() override;
    HRESULT Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;

  private:
    bool takesAt(POINT screen) const;

    HWND window_;
    ComPtr<IDropTarget> forwardTarget_;
    RECT area_;
};

}  // namespace tovan::launcher
