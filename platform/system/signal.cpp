#include "platform/system/signal.h"

namespace tovan {

void Signal::set() {
    std::scoped_lock lock(mutex_);
    set_ = true;
    changed_.notify_all();
}

void Signal::reset() {
    std::scoped_lock lock(mutex_);
    set_ = false;
}

void Signal::wait() {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [&] { return set_; });
    taken();
}

bool Signal::wait(std::chrono::milliseconds limit) {
    std::unique_lock lock(mutex_);
    const bool set = changed_.wait_for(lock, limit, [&] { return set_; });
    if (set) taken();
    return set;
}

}  // namespace tovan
