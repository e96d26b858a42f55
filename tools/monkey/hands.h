#pragma once

#include <deque>
#include <functional>

#include "platform/window/memory_desktop.h"

namespace tovan::monkey {

/// The moves of mouse and keys that make up a step. They are made one at a time, since each may
/// open a dialog, in which the next one is made.
class Hands {
  public:
    using Move = std::function<void()>;

    explicit Hands(MemoryDesktop& desktop) : desktop_(desktop) {}

    bool areIdle() const { return moves_.empty(); }
    void moveOn();

    void plan(Move move) { moves_.push_back(std::move(move)); }
    void planMouse(POINT to);
    void planClick(POINT at, MouseButton button);
    void planKey(int key, int held = 0);
    // Before all that is planned, while the windows are as they were seen.
    void doFirst(Move move) { moves_.push_front(std::move(move)); }
    void dropOn(POINT to, const std::vector<std::u16string>& paths);

  private:
    MemoryDesktop& desktop_;
    std::deque<Move> moves_;
};

}  // namespace tovan::monkey
