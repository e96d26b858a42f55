/*
 * Destroys objects in the background and lets a caller wait until all of them are gone.
 */
#include "outside/recorder/base/closer.h"

namespace tovan::recorder {

using std::chrono::milliseconds;

void Closer::close(std::function<void()> end) {
    std::scoped_lock lock(changing_);
    // Drops those that have ended, so the list does not grow with each close.
    std::erase_if(closing_, [](const PendingAnswer<void>& each) { return each.isThere(); });
    closing_.emplace_back(std::move(end), milliseconds(0));
}

bool Closer::await(milliseconds timeout) {
    const auto end = std::chrono::steady_clock::now() + timeout;
    for (;;) {
        // Awaited without the lock, since an object that ends may release another, whose close()
        // needs it. The loop then finds that one too.
        PendingAnswer<void> next;
        {
            std::scoped_lock lock(changing_);
            if (closing_.empty()) return true;
            next = std::move(closing_.back());
            closing_.pop_back();
        }
        const auto left = end - std::chrono::steady_clock::now();
        if (!next.await(std::chrono::duration_cast<milliseconds>(left))) return false;
    }
}

}  // namespace tovan::recorder
