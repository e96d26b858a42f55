#include "platform/scheduler/schedule_timer.h"

#include <algorithm>

namespace tovan {
namespace {

constexpr FILETIME kMillisecond = 10'000;
constexpr DWORD kMillisecondsOfMinute = 60'000;
/// A clock that goes back by less is being corrected, and what has run doesn't run again. One that
/// goes back further was wrong, and so is what was planned by it.
constexpr FILETIME kLargestCorrection = 3 * 60 * kMillisecondsOfMinute * kMillisecond;

/// Whether the item was planned by a clock that has turned out wrong. One that runs every few
/// minutes would otherwise stand still for hours, and loses nothing by running again.
bool wasClockWrong(const WorkItem& item, FILETIME now) {
    return item.planned > now + std::min(kLargestCorrection, item.due - item.planned);
}

/// Runs begin on the minute.
DWORD untilNextMinute(FILETIME now) {
    return kMillisecondsOfMinute - static_cast<DWORD>(now / kMillisecond % kMillisecondsOfMinute);
}

}  // namespace

ScheduleTimer::ScheduleTimer(Run run) : run_(std::make_shared<Run>(std::move(run))) {
    window_.post([this] { poll(); });
}

void ScheduleTimer::poll() {
    const FILETIME now = GetSystemTimeAsFileTime();
    const std::optional<WorkItem> item = takeDueItem(now);
    if (!item) return window_.later(untilNextMinute(now), [this] { poll(); });

    window_.post([this] { poll(); });
    const std::weak_ptr alive = run_;
    const bool begun = (*alive.lock())(*item);
    if (!begun && !alive.expired()) putBack(*item);
}

void ScheduleTimer::putBack(const WorkItem& taken) {
    std::optional<WorkItem> item = items_.load(taken.name);
    if (!item) return;
    const FILETIME next = std::exchange(item->due, taken.due);
    if (items_.save(*item)) unsavedDue_.try_emplace(item->name, next);
}

std::optional<WorkItem> ScheduleTimer::takeDueItem(FILETIME now) {
    for (const std::u16string& name : items_.names()) {
        std::optional<WorkItem> item = items_.load(name);
        if (!item || item->flags & TASK_FLAG_DISABLED) continue;

        const auto unsaved = unsavedDue_.find(name);
        const FILETIME due = unsaved == unsavedDue_.end() ? item->nextRun() : unsaved->second;
        const bool isDue = due != 0 && due <= now;
        if (!isDue && !wasClockWrong(*item, now)) continue;

        // Stored before the run, so that a run that crashes the program is not begun at every
        // start.
        WorkItem next = *item;
        next.planAfter(now);
        if (items_.save(next)) {
            unsavedDue_.erase(name);
        } else {
            unsavedDue_[name] = next.due;
        }
        if (isDue) return item;
    }
    return std::nullopt;
}

}  // namespace tovan
