#include "launcher/frames/full/action_area.h"

#include "launcher/frames/shown_window.h"

namespace tovan::launcher {

ActionArea::ActionArea(const XMLWindow& view)
    : action_(view.FindChildWindow(u"action.btn")),
      cancel_(view.FindChildWindow(u"actionCancel.btn")),
      options_(view.FindChildWindow(u"options.btn")),
      optionsRight_(options_ ? options_->offset(XMLWindow::kRight) : 0),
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
    if (action_ && !display.verb.empty()) changeText(*action_, display.verb);
    changeText(title_, display.title);
    changeText(status_, display.status);
    presentWindow(status_, display.button != Button::none);
    placeOptions(display.title.empty());
}

void ActionArea::placeOptions(bool alone) const {
    if (!options_ || !action_) return;
    const int right = alone ? action_->offset(XMLWindow::kRight) : optionsRight_;
    if (right == options_->offset(XMLWindow::kRight)) return;
    options_->bind(XMLWindow::kRight, u"parent", right);
    DeferredPositions positions;
    options_->Reposition(positions);
}

}  // namespace tovan::launcher
