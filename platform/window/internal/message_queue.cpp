#include "platform/window/internal/message_queue.h"

#include <chrono>
#include <utility>

#include "platform/window/error_guard.h"

namespace tovan {

/// Part of a call that somebody waits for: tells them that it is over, done or dropped.
class MessageQueue::Reply {
  public:
    Reply(std::shared_ptr<MessageQueue> caller, bool& over)
        : caller_(std::move(caller)), over_(over) {}
    ~Reply() {
        std::scoped_lock lock(caller_->changing_);
        over_ = true;
        caller_->changed_.notify_all();
    }
    Reply(const Reply&) = delete;
    Reply& operator=(const Reply&) = delete;

  private:
    std::shared_ptr<MessageQueue> caller_;
    bool& over_;
};

template <class Change>
void MessageQueue::add(Change change) {
    std::scoped_lock lock(changing_);
    if (closed_) return;
    change();
    changed_.notify_all();
}

void MessageQueue::post(const MSG& message) {
    add([&] { posted_.push_back(message); });
}

void MessageQueue::postFirst(const MSG& message) {
    add([&] { posted_.push_front(message); });
}

void MessageQueue::postQuit(int exitCode) {
    add([&] { quit_ = exitCode; });
}

namespace {

/// A busy program gets only the latest place of the mouse or of a window, or it would lag behind.
bool makesPointless(const DesktopEvent& event, const DesktopEvent& earlier) {
    const auto* mouse = std::get_if<MouseEvent>(&event);
    const auto* before = std::get_if<MouseEvent>(&earlier);
    if (mouse && before) {
        return mouse->kind == MouseEvent::move && before->kind == MouseEvent::move &&
               mouse->window == before->window;
    }
    const auto* placement = std::get_if<PlacementEvent>(&event);
    const auto* placedBefore = std::get_if<PlacementEvent>(&earlier);
    return placement && placedBefore && placement->window == placedBefore->window &&
           placement->extent == placedBefore->extent;
}

}  // namespace

void MessageQueue::deliver(DesktopEvent event) {
    add([&] {
        if (!events_.empty() && makesPointless(event, events_.back())) events_.pop_back();
        events_.push_back(std::move(event));
    });
}

void MessageQueue::putBack(DesktopEvent event) {
    add([&] { events_.push_front(std::move(event)); });
}

void MessageQueue::callLater(std::function<void()> work) {
    add([&] {
        calls_.push_back(std::move(work));
        hasCalls_ = true;
    });
}

void MessageQueue::call(MessageQueue& caller, const std::function<void()>& work) {
    bool over = false;
    callLater(
        [&work, reply = std::make_shared<Reply>(caller.shared_from_this(), over)] { work(); });
    std::unique_lock lock(caller.changing_);
    while (!over) {
        if (caller.calls_.empty()) {
            caller.changed_.wait(lock);
        } else {
            lock.unlock();
            caller.answerCalls();
            lock.lock();
        }
    }
}

void MessageQueue::answerCalls() {
    while (hasCalls_.load(std::memory_order_relaxed)) {
        std::function<void()> work;
        {
            std::scoped_lock lock(changing_);
            if (calls_.empty()) return;
            work = std::move(calls_.front());
            calls_.pop_front();
            hasCalls_ = !calls_.empty();
        }
        guarded(
            [&] {
                work();
                return true;
            },
            false);
    }
}

std::optional<MSG> MessageQueue::takePosted() {
    std::scoped_lock lock(changing_);
    if (posted_.empty()) return std::nullopt;
    const MSG message = posted_.front();
    posted_.pop_front();
    return message;
}

std::optional<DesktopEvent> MessageQueue::takeEvent() {
    std::scoped_lock lock(changing_);
    if (events_.empty()) return std::nullopt;
    std::optional<DesktopEvent> event = std::move(events_.front());
    events_.pop_front();
    return event;
}

std::optional<int> MessageQueue::takeQuit() {
    std::scoped_lock lock(changing_);
    return std::exchange(quit_, std::nullopt);
}

bool MessageQueue::emptyLocked() const {
    return calls_.empty() && posted_.empty() && events_.empty() && !quit_;
}

bool MessageQueue::empty() const {
    std::scoped_lock lock(changing_);
    return emptyLocked();
}

void MessageQueue::wait(std::optional<DWORD> milliseconds) {
    std::unique_lock lock(changing_);
    const auto arrived = [this] { return !emptyLocked(); };
    if (milliseconds) {
        changed_.wait_for(lock, std::chrono::milliseconds(*milliseconds), arrived);
    } else {
        changed_.wait(lock, arrived);
    }
}

void MessageQueue::close() {
    std::deque<std::function<void()>> dropped;
    std::scoped_lock lock(changing_);
    closed_ = true;
    hasCalls_ = false;
    dropped.swap(calls_);
}

}  // namespace tovan
