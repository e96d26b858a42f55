#pragma once

#include <list>
#include <span>
#include <vector>

#include "launcher/skin/xml_window.h"
#include "platform/window/input_pause.h"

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
            ShowWindow(child.window, Show::hide);
            pauses_.emplace_back(child.window);
        }
    }

    void bringBack() {
        for (const Child& child : children_) {
            ShowWindow(child.window, child.visible ? Show::show : Show::hide);
        }
        pauses_.clear();
    }

  private:
    struct Child {
        /// That of a child that has ended finds nothing.
        HWND window;
        bool visible = true;
    };

    std::vector<Child> children_;
    /// Of those that are put away. The task may change meanwhile which of them can be used.
    std::list<InputPause> pauses_;
};

}  // namespace tovan::launcher
