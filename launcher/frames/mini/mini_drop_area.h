#pragma once

#include "launcher/frames/mini/drop_target_impl.h"
#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

class BitmapElement;

/// The part of the mini view's background onto which files for a disc task are dropped.
class MiniDropArea {
  public:
    /// The view's element may name another colour for the text, as "dropAreaTextColor".
    explicit MiniDropArea(XMLWindow& view);
    MiniDropArea(const MiniDropArea&) = delete;
    ~MiniDropArea() { dropTarget_->Unregister(); }

    /// Without `right` it is as wide as its picture. What is dropped goes to `target`.
    void show(POINT corner, std::optional<LONG> right, std::u16string text,
              ComPtr<IDropTarget> target);
    void hide();
    void paint(DC& dc) const;

  private:
    const ComPtr<IDropTargetImpl> dropTarget_;
    ref_ptr<BitmapElement> image_;
    Font font_;
    COLORREF textColor_ = 0;
    /// Empty while it is hidden.
    RECT place_;
    std::u16string text_;
};

}  // namespace tovan::launcher
