#pragma once

#include "launcher/frames/full/task_display.h"
#include "launcher/skin/bitmap_element.h"
#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

/// The top of the full-mode view, which does what the caption of other windows does.
class TitleBand {
  public:
    explicit TitleBand(XMLWindow& view);

    void setTitle(std::u16string_view title);
    void setActive(bool active);
    void setMaximized(bool maximized);
    /// The buttons for help, the tutorial and mini mode.
    void show(const std::optional<TaskState>& task);
    void paint(DC& dc) const;

    // The mouse, anywhere in the view.
    void press(POINT at) const;
    void pressRight(POINT at) const;
    void doubleClick(POINT at) const;

  private:
    HWND frame() const { return GetParent(view_); }
    RECT area() const;
    bool isOnIcon(POINT at) const;
    void showTitle() const;
    void openSystemMenu(POINT at) const;

    XMLWindow& view_;
    const ref_ptr<BitmapElement> activeGround_;
    const ref_ptr<BitmapElement> inactiveGround_;
    bool active_ = false;
};

}  // namespace tovan::launcher
