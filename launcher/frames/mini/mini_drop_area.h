#pragma once

#include "launcher/frames/mini/drop_target_impl.h"
#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

class BitmapElement;

/// The part of the mini view's background that asks for a disc task's files, and tells of them.
class MiniDropArea {
  public:
    /// The view's element may name another picture and another colour for the text, as
    /// "dropAreaImage" and "dropAreaTextColor".
    explicit MiniDropArea(XMLWindow& view);
    MiniDropArea(const MiniDropArea&) = delete;
    ~MiniDropArea() { dropTarget_->Unregister(); }

    /// Without `right` it is as wide as its picture. What is dropped anywhere on the view goes to
    /// `target`.
    void show(POINT corner, std::optional<LONG> right, std::u16string text,
              ComPtr<IDropTarget> target);
    void hide();
    void paint(DC& dc) const;

  private:
    const HWND view_;
    const ComPtr<IDropTargetImpl> dropTarget_;
    ref_ptr<BitmapElement> image_;
    Font font_;
    COLORREF textColor_ = 0;
    /// Empty while it is hidden.
    RECT place_;
    std::u16string text_;
};

}  // namespace tovan::launcher
