#pragma once

#include <mutex>
#include <vector>

#include "platform/window/desktop.h"

namespace tovan {

/// The top-level windows of all threads, as they stand on the desktop.
class TopLevels {
  public:
    struct Entry {
        HWND window;
        TopLevel how;
    };

    static TopLevels& all();

    /// Adds the window on top, or takes note of what has changed, and tells the desktop.
    void update(HWND window, TopLevel how);
    /// The desktop itself has put the window there, so it needs no telling.
    void placedByDesktop(HWND window, const RECT& place, SizeKind extent);
    void remove(HWND window);
    /// Above all others of its kind, together with the windows that it owns and its owner.
    void raise(HWND window);

    /// From the top down.
    std::vector<Entry> list() const;
    /// The program does not show the window, whether or not the desktop has followed yet.
    bool isHidden(HWND window) const;
    /// The user has minimised the window, or one that owns it.
    bool isPutAway(HWND window) const;
    /// Those that can be seen: neither hidden nor minimised, nor with the window that owns them.
    std::vector<Entry> onScreen() const;
    /// The uppermost window of a class.
    HWND find(std::u16string_view className) const;
    /// The visible window under a point of the screen.
    HWND at(POINT screen) const;
    /// The window itself or, while it is disabled, the dialog that it waits for.
    HWND openWindowOf(HWND window) const;

  private:
    bool isPutAwayLocked(HWND window) const;
    HWND ownerOf(HWND window) const;
    /// The window itself and all that it owns, directly or not.
    std::vector<HWND> ownedBy(HWND owner) const;
    void bringUp(const std::vector<HWND>& family);
    void keepTopmostAbove();

    mutable std::mutex changing_;
    std::vector<Entry> windows_;
};

}  // namespace tovan
