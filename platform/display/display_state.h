#pragma once

#include <mutex>

#include "platform/window/desktop.h"

namespace tovan::display {

/// What the display knows, for the program to read at any time: neither side asks the other.
class DisplayState {
  public:
    struct Values {
        Screen screen;
        std::vector<Monitor> monitors;
        HWND active;
        bool isUserElsewhere = false;
        /// The window manager lets the user drag frames by their own parts.
        bool dragsFrames = false;
        /// The display has gone away, and its thread answers no more.
        bool lost = false;
    };

    template <class Member>
    Member get(Member Values::*member) const {
        std::scoped_lock lock(changing_);
        return values_.*member;
    }
    /// Returns whether that is news.
    template <class Member>
    bool set(Member Values::*member, Member value) {
        std::scoped_lock lock(changing_);
        return std::exchange(values_.*member, value) != value;
    }

  private:
    mutable std::mutex changing_;
    Values values_;
};

}  // namespace tovan::display
