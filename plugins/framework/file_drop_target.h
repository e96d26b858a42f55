#pragma once

#include <functional>
#include <optional>

#include "platform/shell/drag_drop.h"

namespace tovan::plugin {

/// Takes drops on a window. In a list or a tree view it marks the item that they would land on.
class FileDropTarget final : public ComObject<IDropTarget> {
  public:
    enum class Mode { plain, tree, list };
    /// The point is in client coordinates.
    using OnDrop = std::function<void(IDataObject& data, POINT at)>;

    FileDropTarget(HWND window, Mode mode, OnDrop onDrop)
        : window_(window), mode_(mode), onDrop_(std::move(onDrop)) {}

    HRESULT Register() { return RegisterDragDrop(window_, this); }
    void Revoke() { RevokeDragDrop(window_); }

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragOver(DWORD keys, POINT screen, DWORD* effect) override;
    HRESULT DragLeave() override;
    HRESULT Drop(IDataObject* data, DWORD keys, POINT screen, DWORD* effect) override;

  private:
    struct Mark {
        int row = -1;
        UINT state = 0;

        friend bool operator==(const Mark&, const Mark&) = default;
    };

    /// Without a point nothing is marked.
    void mark(std::optional<POINT> at);
    /// What is dropped below all rows lands behind the last.
    Mark markAt(POINT at) const;
    void markRow(const Mark& mark);

    const HWND window_;
    const Mode mode_;
    const OnDrop onDrop_;
    Mark marked_;
};

}  // namespace tovan::plugin
