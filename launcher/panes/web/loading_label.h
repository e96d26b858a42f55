#pragma once

#include "launcher/panes/moving_dots.h"
#include "platform/drawing/font.h"
#include "platform/window/window_object.h"

namespace tovan::launcher {

/// Stands in the place of a page that has not come yet.
class LoadingLabel : public CWindow {
  public:
    /// From now on the pane gets WM_TIMER for each step.
    void begin(HWND pane, const Font& font);
    void UpdateLoadingText();
    void end();

  private:
    MovingDots dots_{MovingDots::kMost};
};

}  // namespace tovan::launcher
