/*
 * Shows the state of an action in a view: its buttons, title and status, and the options button
 * beside them. The constructor finds the windows and notes the usual offsets of title and options.
 * Each show updates the texts and buttons, then lets placeNeighbours shift those two, depending on
 * whether a button is shown. Buttons, options and title may be absent, so they are tested before
 * use.
 */
#include "launcher/frames/full/action_area.h"

#include "launcher/controls/shown_window.h"
#include "platform/window/input_pause.h"

namespace tovan::launcher {

ActionArea::ActionArea(const XMLWindow& view)
    : view_(view),
      action_(view.FindChildWindow(u"action.btn")),
      cancel_(view.FindChildWindow(u"actionCancel.btn")),
      options_(view.FindChildWindow(u"options.btn")),
      title_(view.FindChildWindow(u"actionType.stxt")),
      status_(childWindow(view, u"actionStatus.stxt")) {}

void ActionArea::show(const ActionDisplay& display) {
    using Button = ActionDisplay::Button;
    // Has to be read before changeText sets the new status below, or the tooltips would never be
    // updated.
    const bool statusChanged = GetWindowText(status_) != display.status;
    for (const auto& [button, kind] :
         {std::pair(action_, Button::action), {cancel_, Button::cancel}}) {
        if (!button) continue;
        presentCommand(*button, display.button == kind, display.enabled);
        if (statusChanged) button->SetToolTipText(display.status);
    }
    // An empty verb leaves the caption as it was.
    if (action_ && !display.verb.empty() && GetWindowText(*action_) != display.verb) {
        SetWindowText(*action_, display.verb);
        expectNewAim(*action_);
    }
    if (title_.window) changeText(*title_.window, display.title);
    changeText(status_, display.status);
    showAsWarning(view_, u"actionStatus.stxt", display.warns);
    presentWindow(status_, display.button != Button::none);
    placeNeighbours(display);
}

void ActionArea::placeNeighbours(const ActionDisplay& display) const {
    if (!options_.window || !action_ || !title_.window) return;
    const bool hasButton = display.button != ActionDisplay::Button::none;
    // Without a button the options take over its offset: if theirs is 120 and the button's 20,
    // room is 100 and they move to 20. The title shifts by the same 100.
    const int room = hasButton ? 0 : options_.usualRight - action_->offset(XMLWindow::kRight);
    options_.move(options_.usualRight - room, options_.usualBottom);
    // A title alone stands beside the middle of the options.
    const int middle = options_.usualBottom +
                       (options_.window->layoutSize().cy - title_.window->layoutSize().cy) / 2;
    // With a button but no status text, the title still counts as alone.
    const bool isAlone = !hasButton || display.status.empty();
    title_.move(title_.usualRight - room, isAlone ? middle : title_.usualBottom);
}

// Offsets are read once, before any move, and later places are worked out from them, so repeated
// shifts do not add up.
ActionArea::Neighbour::Neighbour(XMLWindow* window)
    : window(window),
      usualRight(window ? window->offset(XMLWindow::kRight) : 0),
      usualBottom(window ? window->offset(XMLWindow::kBottom) : 0) {}

void ActionArea::Neighbour::move(int right, int bottom) const {
    // Repeated calls with the same place cost no new layout. The window must not be null here,
    // which placeNeighbours checks first.
    if (right == window->offset(XMLWindow::kRight) && bottom == window->offset(XMLWindow::kBottom))
        return;
    window->bind(XMLWindow::kRight, u"parent", right);
    window->bind(XMLWindow::kBottom, u"parent", bottom);
    DeferredPositions positions;
    window->Reposition(positions);
}

}  // namespace tovan::launcher
