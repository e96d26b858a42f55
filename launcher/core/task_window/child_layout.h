#pragma once

#include <span>
#include <vector>

#include "launcher/skin/xml_window.h"

namespace tovan::launcher {

/// The children that a task's window has for one mode. While the other is on they are hidden and
/// disabled, and come back as they were.
class ChildLayout {
  public:
    void adopt(std::span<const ref_ptr<XMLWindow>> windows) {
        for (const auto& window : windows) children_.push_back({window->hwnd()});
    }

    void putAway() {
        for (Child& child : children_) {
            child.visible = GetWindowStyle(child.window) & WS_VISIBLE;
            child.enabled = IsWindowEnabled(child.window);
            ShowWindow(child.window, Show::hide);
            EnableWindow(child.window, false);
        }
    }

    void bringBack() const {
        for (const Child& child : children_) {
            ShowWindow(child.window, child.visible ? Show::show : Show::hide);
            EnableWindow(child.window, child.enabled);
        }
    }

  private:
    struct Child {
        /// That of a child that has ended finds nothing.
        HWND window;
        bool visible = true;
        bool enabled = true;
    };

    std::vector<Child> children_;
};

}  // namespace tovan::launcher
