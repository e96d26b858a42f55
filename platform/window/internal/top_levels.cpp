/*
 * Keeps one list of the top-level windows of all threads, from the top down, and passes changes on
 * to the desktop. One mutex guards the list; the private methods expect it to be held already, as
 * it cannot be locked twice. The desktop is called after the lock is released, so that it may call
 * back in. Each change of order is a stable partition, which leaves the rest of the order alone,
 * and topmost windows are moved to the front last.
 */
#include "platform/window/internal/top_levels.h"

#include <algorithm>
#include <iterator>

#include "platform/base/text.h"
#include "platform/window/internal/window_data.h"

namespace tovan {

TopLevels& TopLevels::all() {
    // Never destroyed: threads may end after main.
    static auto* const all = new TopLevels;
    return *all;
}

void TopLevels::update(HWND window, TopLevel how) {
    {
        std::scoped_lock lock(changing_);
        const auto known = std::ranges::find(windows_, window, &Entry::window);
        if (known == windows_.end()) {
            windows_.insert(windows_.begin(), {window, how});
        } else if (known->how == how) {
            // Callers may report a window's state as often as they like; the desktop hears only of
            // differences.
            return;
        } else {
            known->how = how;
        }
        keepTopmostAbove();
    }
    desktop().show(window, how);
}

void TopLevels::placedByDesktop(HWND window, const RECT& place, SizeKind extent) {
    std::scoped_lock lock(changing_);
    const auto known = std::ranges::find(windows_, window, &Entry::window);
    if (known == windows_.end()) return;
    // Once this is noted, the same place reported through update() is no change and does not go
    // back to the desktop.
    known->how.place = place;
    known->how.extent = extent;
}

void TopLevels::remove(HWND window) {
    {
        std::scoped_lock lock(changing_);
        std::erase_if(windows_, [&](const Entry& entry) { return entry.window == window; });
    }
    desktop().remove(window);
}

void TopLevels::raise(HWND window) {
    {
        std::scoped_lock lock(changing_);
        HWND root = window;
        while (const HWND owner = ownerOf(root)) root = owner;
        // First the whole family comes up, then the window with those it owns. If A owns B and C,
        // raising B turns D, C, B, A into C, B, A, D and then into B, C, A, D.
        bringUp(ownedBy(root));
        bringUp(ownedBy(window));
        keepTopmostAbove();
    }
    desktop().raise(window);
}

std::vector<TopLevels::Entry> TopLevels::list() const {
    std::scoped_lock lock(changing_);
    return windows_;
}

bool TopLevels::isHidden(HWND window) const {
    std::scoped_lock lock(changing_);
    const auto entry = std::ranges::find(windows_, window, &Entry::window);
    return entry != windows_.end() && !entry->how.visible;
}

bool TopLevels::isPutAway(HWND window) const {
    std::scoped_lock lock(changing_);
    return isPutAwayLocked(window);
}

bool TopLevels::isPutAwayLocked(HWND window) const {
    // Climbs from owner to owner until there is none, so owners must never form a circle.
    for (; window; window = ownerOf(window)) {
        const auto entry = std::ranges::find(windows_, window, &Entry::window);
        if (entry != windows_.end() && entry->how.extent == SizeKind::minimized) return true;
    }
    return false;
}

std::vector<TopLevels::Entry> TopLevels::onScreen() const {
    std::scoped_lock lock(changing_);
    std::vector<Entry> seen;
    std::ranges::copy_if(windows_, std::back_inserter(seen), [&](const Entry& entry) {
        return entry.how.visible && !isPutAwayLocked(entry.window);
    });
    return seen;
}

HWND TopLevels::find(std::u16string_view className) const {
    for (const Entry& entry : list()) {
        // The class never changes, so other threads may read it while the window lives.
        const auto kind = windowNumbers().find(
            entry.window, [](const WindowData* window) { return window ? window->kind : nullptr; });
        // The list is a copy, so a window may have ended since; it then has no class and is passed
        // over.
        if (kind && equalIgnoringCase(kind->className, className)) return entry.window;
    }
    return {};
}

HWND TopLevels::at(POINT screen) const {
    for (const auto& [window, how] : onScreen()) {
        if (!how.place.contains(screen)) continue;
        // The outline is in the window's own coordinates. A point in the rectangle but outside the
        // outline falls through to the windows below.
        if (!how.outline || how.outline->contains(screen - how.place.origin())) return window;
    }
    return {};
}

HWND TopLevels::openWindowOf(HWND window) const {
    std::scoped_lock lock(changing_);
    const auto own = std::ranges::find(windows_, window, &Entry::window);
    if (own == windows_.end() || own->how.enabled) return window;
    const auto family = ownedBy(window);
    // The list runs from the top down, so this finds the uppermost. The window belongs to its own
    // family but is disabled and cannot be the answer; if no other fits, it is returned after all.
    const auto open = std::ranges::find_if(windows_, [&](const Entry& entry) {
        return entry.how.visible && entry.how.enabled &&
               std::ranges::find(family, entry.window) != family.end();
    });
    return open == windows_.end() ? window : open->window;
}

HWND TopLevels::ownerOf(HWND window) const {
    const auto entry = std::ranges::find(windows_, window, &Entry::window);
    return entry == windows_.end() ? HWND() : entry->how.owner;
}

std::vector<HWND> TopLevels::ownedBy(HWND owner) const {
    std::vector<HWND> family;
    for (const Entry& entry : windows_) {
        HWND window = entry.window;
        while (window && window != owner) window = ownerOf(window);
        if (window) family.push_back(entry.window);
    }
    return family;
}

void TopLevels::bringUp(const std::vector<HWND>& family) {
    std::ranges::stable_partition(windows_, [&](const Entry& entry) {
        return std::ranges::find(family, entry.window) != family.end();
    });
}

void TopLevels::keepTopmostAbove() {
    std::ranges::stable_partition(windows_, [](const Entry& entry) { return entry.how.topmost; });
}

}  // namespace tovan
