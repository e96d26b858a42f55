/*
 * Keeps the z-order as a doubly linked chain running through the windows themselves, and answers
 * questions about a window by climbing its parent pointers. Lists do not own their windows;
 * insert() and remove() just relink neighbours and the two ends. Visibility, input and screen
 * position thus depend on the whole chain of parents at the moment of asking.
 */
#include "platform/window/internal/window_data.h"

#include "platform/menus/menu.h"
#include "platform/window/internal/picture.h"

namespace tovan {

void WindowList::insert(WindowData& window, WindowData* above) {
    window.above = above;
    // Without `above`, the old top becomes the lower neighbour and the window itself the new top.
    window.below = above ? above->below : top_;
    (window.above ? window.above->below : top_) = &window;
    (window.below ? window.below->above : bottom_) = &window;
    // The newcomer may need painting above the remembered window, so the search has to start from
    // the top again.
    searchFrom = nullptr;
}

void WindowList::remove(WindowData& window) {
    (window.above ? window.above->below : top_) = window.below;
    (window.below ? window.below->above : bottom_) = window.above;
    window.above = window.below = nullptr;
    searchFrom = nullptr;
}

std::vector<HWND> handlesOf(const WindowList& windows) {
    std::vector<HWND> handles;
    for (const WindowData& window : windows) handles.push_back(window.handle);
    return handles;
}

WindowData::WindowData() = default;
WindowData::~WindowData() = default;

bool WindowData::shown() const {
    for (const WindowData* window = this; window; window = window->parent) {
        if (!window->visible()) return false;
    }
    return true;
}

bool WindowData::takesInput() const {
    for (const WindowData* window = this; window; window = window->parent) {
        if (!window->enabled()) return false;
    }
    return true;
}

bool WindowData::isInside(const WindowData& other) const {
    // Starts at the parent, so a window is not inside itself.
    for (const WindowData* window = parent; window; window = window->parent) {
        if (window == &other) return true;
    }
    return false;
}

WindowData& WindowData::topLevel() {
    WindowData* window = this;
    while (window->parent) window = window->parent;
    return *window;
}

POINT WindowData::screenOrigin() const {
    POINT origin = place.origin();
    for (const WindowData* window = parent; window; window = window->parent) {
        // A child at (10, 20), in a parent at (100, 100) whose client area starts at (3, 3), ends
        // up at (113, 123).
        origin = origin + window->client.origin() + window->place.origin();
    }
    return origin;
}

bool WindowData::covers(POINT point) const {
    return bounds().contains(point) && (!outline || outline->contains(point));
}

HandleTable<WindowData>& windowNumbers() {
    // Never destroyed: objects with static lifetime still ask about their windows at exit.
    static auto* const numbers = new HandleTable<WindowData>;
    return *numbers;
}

}  // namespace tovan
