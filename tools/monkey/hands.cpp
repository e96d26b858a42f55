#include "tools/monkey/hands.h"

#include "platform/shell/drag_drop.h"

namespace tovan::monkey {

void Hands::moveOn() {
    const Move move = std::move(moves_.front());
    moves_.pop_front();
    move();
}

void Hands::planClick(POINT at, MouseButton button) {
    plan([=, this] { desktop_.moveMouse(at); });
    plan([=, this] { desktop_.press(button); });
    plan([=, this] { desktop_.release(button); });
}

void Hands::planKey(int key, int held) {
    if (held) plan([=, this] { desktop_.pressKey(held); });
    plan([=, this] { desktop_.pressKey(key); });
    plan([=, this] { desktop_.releaseKey(key); });
    if (held) plan([=, this] { desktop_.releaseKey(held); });
}

void Hands::dropOn(POINT at, const std::vector<std::u16string>& paths) {
    doFirst([=] {
        Drag drag(makeDataObject({}, paths), DROPEFFECT_COPY);
        if (drag.move(at, 0) != DROPEFFECT_NONE) drag.drop(at, 0);
    });
}

}  // namespace tovan::monkey
