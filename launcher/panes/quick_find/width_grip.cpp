/*
 * Turns a drag on the strip at the pane's left edge into a wished width, from press() through
 * move() to release(); width() fits that wish to the parent.
 */
#include "launcher/panes/quick_find/width_grip.h"

#include <algorithm>
#include <utility>

#include "launcher/skin/xml_window.h"
#include "platform/window/input.h"

namespace tovan::launcher {
namespace {

constexpr int kGripWidth = 9;
constexpr int kGripTop = 32;
constexpr int kNarrowest = 235;
constexpr int kRoomForTask = 310;

}  // namespace

bool WidthGrip::contains(POINT at) const {
    return RECT{0, kGripTop, kGripWidth, GetClientRect(pane_).bottom}.contains(at);
}

void WidthGrip::press(POINT at) {
    if (!contains(at)) return;
    SetCapture(pane_);
    grabbedAt_ = at.x;
}

void WidthGrip::move(POINT at) {
    if (!grabbedAt_) return;
    // A pane 300 wide, grabbed at 4 and dragged to -16, wants 320.
    wanted_ = GetClientRect(pane_).width() + *grabbedAt_ - at.x;
    wanted_ = width();
}

void WidthGrip::release() {
    if (std::exchange(grabbedAt_, std::nullopt) && GetCapture() == pane_.hwnd()) ReleaseCapture();
}

int WidthGrip::width() const {
    const int widest = GetClientRect(GetParent(pane_)).width() - kRoomForTask;
    // The lower bound wins: a parent 500 wide would leave 190, yet the result is 235.
    return std::max(kNarrowest, std::min(wanted_, widest));
}

}  // namespace tovan::launcher
