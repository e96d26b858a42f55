/*
 * Polls a list of started processes with a timer that is armed again only while the list has
 * entries.
 */
#include "launcher/app/spawned_application_tracker.h"

#include <algorithm>

namespace tovan::launcher {

void CSpawnedApplicationTracker::Add(const Process& process) {
    if (!process || std::ranges::count(running_, process)) return;
    if (running_.empty()) pollLater();
    running_.push_back(process);
}

void CSpawnedApplicationTracker::pollLater() {
    constexpr DWORD kPollInterval = 100;
    timer_.later(kPollInterval, [this] { Poll(); });
}

void CSpawnedApplicationTracker::Poll() {
    const auto ended =
        std::ranges::find_if(running_, [](const Process& process) { return process.wait({}); });
    const bool found = ended != running_.end();
    // One per tick: two programs that end together are told of 100 ms apart.
    if (found) running_.erase(ended);
    if (!running_.empty()) pollLater();
    // Last, with list and timer already settled.
    if (found) onProcessEnded_();
}

}  // namespace tovan::launcher
