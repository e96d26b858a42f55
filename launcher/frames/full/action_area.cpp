#include "launcher/frames/full/action_area.h"

#include "launcher/frames/shown_window.h"

namespace tovan::launcher {

ActionArea::ActionArea(const XMLWindow& view)
    : action_(view.FindChildWindow(u"action.btn")),
      cancel_(view.FindChildWindow(u"actionCancel.btn")),
      options_(view.FindChildWindow(u"options.btn")),
      title_(view.FindChildWindow(u"actionType.stxt")),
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
    if (title_.window) changeText(*title_.window, display.title);
    changeText(status_, display.status);
    presentWindow(status_, display.button != Button::none);
    placeNeighbours(display.button != Button::none);
}

void ActionArea::placeNeighbours(bool buttonIsShown) const {
    if (!options_.window || !action_) return;
    const int room = buttonIsShown ? 0 : options_.usualRight - action_->offset(XMLWindow::kRight);
    options_.move(options_.usualRight - room);
    title_.move(title_.usualRight - room);
}

ActionArea::Neighbour::Neighbour(XMLWindow* window)
    : window(window), usualRight(window ? window->offset(XMLWindow::kRight) : 0) {}

void ActionArea::Neighbour::move(int right) const {
    if (!window || right == window->offset(XMLWindow::kRight)) return;
    window->bind(XMLWindow::kRight, u"parent", right);
    DeferredPositions positions;
    window->Reposition(positions);
}

}  // namespace tovan::launcher
