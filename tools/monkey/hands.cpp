/*
 * Queues mouse and key gestures as single closures in moves_, which moveOn() runs from the front,
 * one per call. Points are clamped to the screen while planning, not when the move is made.
 */
#include "tools/monkey/hands.h"

#include <algorithm>

#include "platform/shell/drag_drop.h"
#include "tools/monkey/sight.h"

namespace tovan::monkey {
namespace {

/// Where the mouse ends up that goes there: a window may stand on the screen only in part.
POINT onScreen(POINT at) {
    return {std::clamp<LONG>(at.x, 0, kScreen.cx - 1), std::clamp<LONG>(at.y, 0, kScreen.cy - 1)};
}

}  // namespace

// Needs a queue that isn't empty. The move is taken off before it runs, because it may open a
// dialog in whose loop moveOn() is called again.
void Hands::moveOn() {
    const Move move = std::move(moves_.front());
    moves_.pop_front();
    move();
}

void Hands::planMouse(POINT to) {
    plan([at = onScreen(to), this] { desktop_.moveMouse(at); });
}

void Hands::planClick(POINT at, MouseButton button) {
    planMouse(at);
    plan([=, this] { desktop_.press(button); });
    plan([=, this] { desktop_.release(button); });
}

void Hands::planKey(int key, int held) {
    if (held) plan([=, this] { desktop_.pressKey(held); });
    plan([=, this] { desktop_.pressKey(key); });
    plan([=, this] { desktop_.releaseKey(key); });
    if (held) plan([=, this] { desktop_.releaseKey(held); });
}

void Hands::dropOn(POINT to, const std::vector<std::u16string>& paths) {
    doFirst([at = onScreen(to), paths] {
        Drag drag(makeDataObject({}, paths), DROPEFFECT_COPY);
        // Drops only where the target accepts the files.
        if (drag.move(at, 0) != DROPEFFECT_NONE) drag.drop(at, 0);
    });
}

}  // namespace tovan::monkey
