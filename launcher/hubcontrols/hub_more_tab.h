#pragma once

#include "launcher/hubcontrols/list_header.h"

namespace tovan::launcher {

/// Stands above or below the categories when there are more of them on that side.
class HubMoreTab : public ListHeader {
  public:
    /// Their window ids.
    enum Side { kUp = -2, kDown = -1 };

    /// Makes its window, hidden.
    HubMoreTab(HWND parent, const TaskListStyle& style, Side side);

    /// For a flashing task that is out of sight.
    void StartFlash();

  protected:
    void paint(DC& dc) override;

  private:
    const Side side_;
};

}  // namespace tovan::launcher
