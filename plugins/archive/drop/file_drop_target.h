#pragma once

#include <functional>

#include "platform/com/object.h"
#include "platform/shell/drag_drop.h"

namespace tovan::ferrow {

/// Offers to copy whatever is dragged over a window, and hands on what is dropped.
class FileDropTarget final : public ComObject<IDropTarget> {
  public:
    enum class Mode { treeView = 1, plainWindow = 2 };
    /// The point is in the window's client coordinates.
    using OnDrop =
        std::function<void(HWND window, IDataObject& data, DWORD keys, POINT point, DWORD* effect)>;

    HRESULT Register(HWND window, Mode mode, OnDrop onDrop);
    void Revoke() { RevokeDragDrop(window_); }

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragOver(DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragLeave() override;
    HRESULT Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;

  private:
    HWND window_;
    Mode mode_ = Mode::plainWindow;
    OnDrop onDrop_;
};

}  // namespace tovan::ferrow
