/*
 * Remembers where each control stood and how large the client area was at the start, and later
 * derives new places from the growth since then. As follow() always begins from those first
 * places, halves lost in rounding do not add up over many size changes.
 */
#include "launcher/dialogs/anchored_controls.h"

#include <algorithm>

#include "launcher/dialogs/control_helpers.h"
#include "platform/window/work_area.h"

namespace tovan::launcher {
namespace {

using Follow = AnchoredControls::Follow;

// Moves one pair of edges, left and right or top and bottom. For a growth of 30, move adds 30 to
// both, stretch adds 30 to the far edge only, and center adds 15 to both.
void shift(LONG& from, LONG& to, Follow how, LONG growth) {
    if (how == Follow::stay) return;
    const LONG way = how == Follow::center ? growth / 2 : growth;
    if (how != Follow::stretch) from += way;
    to += way;
}

}  // namespace

AnchoredControls::AnchoredControls(HWND dialog, std::initializer_list<Anchor> anchors)
    : dialog_(dialog), client_(GetClientRect(dialog).size()) {
    const SIZE designed = GetWindowRect(dialog).size();
    const SIZE screen = workAreaOf(dialog).size();
    // Each direction is limited by itself: a template of 600 by 900 on a work area of 1280 by 720
    // gives 600 by 720.
    minimum_ = {std::min(designed.cx, screen.cx), std::min(designed.cy, screen.cy)};
    for (const Anchor& anchor : anchors)
        controls_.push_back({anchor, controlPlace(dialog, anchor.id)});
}

void AnchoredControls::fitScreen() const {
    SetWindowPos(dialog_, {}, RECT::at({}, {minimum_.x, minimum_.y}),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void AnchoredControls::follow() const {
    const SIZE client = GetClientRect(dialog_).size();
    DeferredPositions positions;
    for (auto [anchor, place] : controls_) {
        shift(place.left, place.right, anchor.across, client.cx - client_.cx);
        shift(place.top, place.bottom, anchor.down, client.cy - client_.cy);
        positions.place(GetDlgItem(dialog_, anchor.id), {}, place, SWP_NOZORDER | SWP_NOACTIVATE);
    }
}

}  // namespace tovan::launcher
