#pragma once

#include "launcher/frames/full/task_display.h"
#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

/// The button that starts or cancels the current task, and the two lines beside it.
class ActionArea {
  public:
    explicit ActionArea(const XMLWindow& view);

    void show(const ActionDisplay& display);

  private:
    /// Stands left of the big button, or in its place.
    struct Neighbour {
        explicit Neighbour(XMLWindow* window);
        /// The offsets to the view's edges.
        void move(int right, int bottom) const;

        XMLWindow* const window;
        const int usualRight;
        const int usualBottom;
    };

    void placeNeighbours(const ActionDisplay& display) const;

    const XMLWindow& view_;
    XMLWindow* const action_;
    XMLWindow* const cancel_;
    const Neighbour options_;
    const Neighbour title_;
    const HWND status_;
};

}  // namespace tovan::launcher
