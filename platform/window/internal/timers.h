#pragma once

#include <optional>
#include <vector>

#include "platform/window/message_record.h"

namespace tovan {

/// Compares times that wrap around after 49 days.
constexpr bool isEarlier(DWORD a, DWORD b) {
    return static_cast<LONG>(a - b) < 0;
}

/// The timers of one thread. Times are those of GetTickCount().
class Timers {
  public:
    /// Changes the time of a timer that exists. Without a window the timer gets an id of its own.
    WPARAM set(HWND window, WPARAM id, DWORD milliseconds, DWORD now);
    bool kill(HWND window, WPARAM id);
    void killAll(HWND window);

    /// When the next timer ticks.
    std::optional<DWORD> nextTick() const;
    /// The WM_TIMER of the timer that has waited longest, if its time has come.
    std::optional<MSG> takeTick(DWORD now);

  private:
    struct Timer {
        HWND window;
        WPARAM id;
        DWORD period;
        DWORD due;
    };

    std::vector<Timer>::iterator find(HWND window, WPARAM id);
    std::vector<Timer>::const_iterator next() const;

    std::vector<Timer> timers_;
    WPARAM lastOwnId_ = 0;
};

}  // namespace tovan
