/*
 * Marks the task as busy by a count of nested sections and by the finder's work, and leaves the
 * mark alone while the engine runs.
 */
#include "plugins/audio/core/recording/busy_state.h"

#include <algorithm>

#include "platform/window/input.h"

namespace tovan::brantor {

void BusyState::SetBusy(bool enter) {
    // Leaving without having entered stays at 0, so the next section still counts.
    sections_ = enter ? sections_ + 1 : std::max(sections_ - 1, 0);
    show();
}

void BusyState::setFinderBusy(bool busy) {
    isFinderBusy_ = busy;
    show();
}

void BusyState::lock(bool locked) {
    if (locked) focusBeforeLock_ = GetFocus();
    host_.set(TPBT_EnableActionBtn, !locked);
    host_.set(TPBT_LockTaskUI, locked);
    SetBusy(locked);
    // Focus goes back only if no window of this thread has it by now.
    if (!locked && !GetFocus() && IsWindowVisible(focusBeforeLock_)) SetFocus(focusBeforeLock_);
}

void BusyState::show() const {
    if (!isEngineRunning_()) SetRunning(sections_ > 0);
}

void BusyState::SetRunning(bool running) const {
    host_.set(TPLT_Cursor, running || isFinderBusy_ ? CT_Busy : CT_Normal);
    host_.set(TPBT_Running, running);
}

}  // namespace tovan::brantor
