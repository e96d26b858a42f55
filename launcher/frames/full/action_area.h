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
    void placeOptions(bool alone) const;

    XMLWindow* const action_;
    XMLWindow* const cancel_;
    XMLWindow* const options_;
    /// Its place beside the big button.
    const int optionsRight_;
    const HWND title_;
    const HWND status_;
};

}  // namespace tovan::launcher
