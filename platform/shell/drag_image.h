#pragma once

#include "platform/window/window_object.h"

namespace tovan {

/// Tells beside the mouse what is being dragged. It never lies under the mouse, where it would hide
/// the drop target.
class DragImage final : public CWindowImpl {
  public:
    /// Hidden until the mouse moves.
    DragImage(HWND owner, std::u16string_view label);

    void follow(POINT mouse);

  private:
    WNDCLASSEX& windowClass() const override;
    DWORD defaultStyle() const override { return WS_POPUP; }
    const MessageMap& messages() const override;

    void paint();
};

}  // namespace tovan
