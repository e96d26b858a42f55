#include "launcher/frames/full/action_area.h"

#include "launcher/frames/shown_window.h"

namespace tovan::launcher {

ActionArea::ActionArea(const XMLWindow& view)
    : action_(view.FindChildWindow(u"action.btn")),
      cancel_(view.FindChildWindow(u"actionCancel.btn")),
      title_(childWindow(view, u"actionType.stxt")),
      status_(childWindow(view, u"actionStatus.stxt")) {}

void ActionArea::show(const ActionDisplay& display) {
    using Button = ActionDisplay::Button;
    const bool statusChanged = GetWindowText(status_) != display.status;
    for (const auto& [button, kind] :
         {std::pair(action_, Button::action), {cancel_, Button::cancel}}) {
        if (!button) continue;
        presentWindow(*button, display.button == kind, display.enabled);
        if (statusChanged) button->SetToolTipText(display.status);
    }
    changeText(title_, display.title);
    changeText(status_, display.status);
    presentWindow(status_, display.button != Button::none);
}

}  // namespace tovan::launcher
