/*
 * Keeps a thread's timers in an unsorted list and makes a WM_TIMER message of the one due first;
 * nothing ticks by itself, so the thread has to ask with the present time.
 */
#include "platform/window/internal/timers.h"

#include <algorithm>

#include "platform/window/messages.h"

namespace tovan {

namespace {

/// A timer that is always due would keep loops from ever finding their queue empty.
constexpr DWORD kShortestPeriod = 10;

}  // namespace

WPARAM Timers::set(HWND window, WPARAM id, DWORD milliseconds, DWORD now) {
    // A known id is kept, so that timer is replaced; any other gets the next free number.
    if (!window && find(window, id) == timers_.end()) id = ++lastOwnId_;
    kill(window, id);
    const DWORD period = std::max(milliseconds, kShortestPeriod);
    const bool whenIdle = milliseconds == 0;
    // Zero milliseconds means due at once, but then every 10. Set at 1000, it ticks at 1000 and
    // next at 1010.
    timers_.push_back({window, id, period, whenIdle ? now : now + period});
    return id;
}

bool Timers::kill(HWND window, WPARAM id) {
    const auto timer = find(window, id);
    if (timer == timers_.end()) return false;
    timers_.erase(timer);
    return true;
}

void Timers::killAll(HWND window) {
    std::erase_if(timers_, [&](const Timer& timer) { return timer.window == window; });
}

std::optional<DWORD> Timers::nextTick() const {
    return timers_.empty() ? std::nullopt : std::optional(next()->due);
}

std::optional<MSG> Timers::takeTick(DWORD now) {
    if (timers_.empty()) return std::nullopt;
    Timer& timer = timers_[static_cast<std::size_t>(next() - timers_.cbegin())];
    if (isEarlier(now, timer.due)) return std::nullopt;
    // Counted from now, so missed ticks do not pile up: due at 1000 with a period of 10 but taken
    // at 1055, it is next due at 1065.
    timer.due = now + timer.period;
    return MSG{timer.window, WM_TIMER, timer.id};
}

std::vector<Timers::Timer>::iterator Timers::find(HWND window, WPARAM id) {
    return std::ranges::find_if(
        timers_, [&](const Timer& timer) { return timer.window == window && timer.id == id; });
}

std::vector<Timers::Timer>::const_iterator Timers::next() const {
    return std::ranges::min_element(timers_, isEarlier, &Timer::due);
}

}  // namespace tovan
