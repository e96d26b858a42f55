#pragma once

#include <functional>

#include "platform/controls/list_view.h"
#include "platform/shell/drag_drop.h"

namespace tovan::brantor {

/// The files, or the sound finder's items, that a drag or the clipboard carries, as an add list.
std::u16string addListOf(IDataObject& data);

/// Takes drops on a list view, and marks the row that they would land on.
class FileDropTarget final : public ComObject<IDropTarget> {
  public:
    /// The row is -1 beside all rows.
    using OnDrop = std::function<void(IDataObject& data, int row)>;

    FileDropTarget(HWND list, OnDrop onDrop) : list_(list), onDrop_(std::move(onDrop)) {}

    HRESULT Register() { return RegisterDragDrop(list_, this); }
    void Revoke() { RevokeDragDrop(list_); }

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragOver(DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragLeave() override;
    HRESULT Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;

  private:
    void mark(int row);

    const ListView list_;
    const OnDrop onDrop_;
    int marked_ = -1;
};

}  // namespace tovan::brantor
