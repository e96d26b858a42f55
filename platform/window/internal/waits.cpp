/*
 * Runs work on stacks of its own and switches between them and the thread's loops. until() lists a
 * Wait and suspends its stack; resume() or endSince() takes the Wait off the list and continues
 * there.
 */
#include "platform/window/internal/waits.h"

#include <algorithm>
#include <utility>

#include "platform/window/error_guard.h"
#include "platform/window/internal/timers.h"

namespace tovan {

void Waits::run(std::function<void()> work) {
    StackMemory memory = spare_ ? std::move(*std::exchange(spare_, std::nullopt)) : StackMemory();
    stacks_.push_back(std::make_unique<Coroutine>(std::move(memory), [work = std::move(work)] {
        try {
            work();
        } catch (...) {
            reportError();
        }
    }));
    resume(*stacks_.back());
}

void Waits::resume(Coroutine& stack) {
    Coroutine* const before = std::exchange(running_, &stack);
    stack.resume();
    running_ = before;
    if (!stack.isOver()) return;
    // Taken out first, because erasing the entry destroys the coroutine.
    spare_ = stack.takeStack();
    std::erase_if(stacks_, [&](const auto& each) { return each.get() == &stack; });
}

bool Waits::until(const std::function<bool()>& done, std::optional<DWORD> time) {
    // Refusing new waits lets the loop in endSince() come to an end.
    if (ends_) return false;
    // Lives on the stack that is suspended here, so the list may point to it until that stack goes
    // on. Needs a running stack.
    Wait wait{*running_, done, time, ++begun_};
    waits_.push_back(&wait);
    running_->suspend();
    return !wait.isCut;
}

void Waits::resume(Wait& wait) {
    std::erase(waits_, &wait);
    resume(wait.stack);
}

bool Waits::resume() {
    if (waits_.empty()) return false;
    bool resumed = false;
    // Whoever waits once more gets its turn next time.
    for (Wait* const wait : std::vector(waits_)) {
        // A loop that nests in here may have ended it.
        if (!std::ranges::count(waits_, wait) || !wait->done()) continue;
        resume(*wait);
        resumed = true;
    }
    return resumed;
}

std::optional<DWORD> Waits::nextTime() const {
    std::optional<DWORD> next;
    for (const Wait* wait : waits_) {
        if (wait->time && (!next || isEarlier(*wait->time, *next))) next = wait->time;
    }
    return next;
}

void Waits::endSince(int mark) {
    const bool before = std::exchange(ends_, true);
    // Numbers rise along the list: with waits 2, 4 and 5 and mark 3, first 5 and then 4 is cut.
    while (!waits_.empty() && waits_.back()->number > mark) {
        waits_.back()->isCut = true;
        resume(*waits_.back());
    }
    ends_ = before;
}

}  // namespace tovan
