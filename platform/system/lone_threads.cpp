/*
 * Lets threads run on without an owner and, once countLoneThreads() was called, counts them so
 * that awaitLoneThreads() can wait for their end. One mutex guards the flag and the count.
 */
#include "platform/system/lone_threads.h"

#include <condition_variable>
#include <mutex>

#include "platform/system/modules.h"

namespace tovan {
namespace {

struct Count {
    std::mutex changing;
    std::condition_variable changed;
    bool isWanted = false;
    int threads = 0;
};

/// Never destroyed, since threads may end at any time.
Count& count() {
    static auto* const all = new Count;
    return *all;
}

// The caller holds the mutex. A helper thread joins the given one and can lower the count only
// after the caller has let go.
void countUntilItsEnd(std::jthread thread) {
    ++count().threads;
    std::thread([thread = std::move(thread)]() mutable {
        thread.join();
        const std::scoped_lock lock(count().changing);
        --count().threads;
        count().changed.notify_all();
    }).detach();
}

}  // namespace

void leaveAlone(std::jthread thread) {
    keepCodeLoaded();
    const std::scoped_lock lock(count().changing);
    // Threads left before counting was wanted are never waited for.
    count().isWanted ? countUntilItsEnd(std::move(thread)) : thread.detach();
}

void countLoneThreads() {
    const std::scoped_lock lock(count().changing);
    count().isWanted = true;
}

bool awaitLoneThreads(std::chrono::milliseconds timeout) {
    std::unique_lock lock(count().changing);
    return count().changed.wait_for(lock, timeout, [] { return count().threads == 0; });
}

}  // namespace tovan
