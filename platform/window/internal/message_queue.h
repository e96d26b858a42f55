#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>

#include "platform/window/desktop.h"
#include "platform/window/message_record.h"

namespace tovan {

/// What waits for one thread: calls of other threads, posted messages, events of the desktop. Other
/// threads add to it; only its own takes from it.
class MessageQueue : public std::enable_shared_from_this<MessageQueue> {
  public:
    void post(const MSG& message);
    /// The message comes before those that wait already.
    void postFirst(const MSG& message);
    void postQuit(int exitCode);
    void deliver(DesktopEvent event);
    /// Has the queue's thread do the work before it takes its next message, and goes on at once.
    void callLater(std::function<void()> work);
    /// The same, and waits until it is done. The waiting thread, whose queue is `caller`, goes on
    /// answering calls itself. Work that the queue's thread no longer gets to is dropped.
    void call(MessageQueue& caller, const std::function<void()>& work);

    /// Does what other threads have asked for.
    void answerCalls();
    std::optional<MSG> takePosted();
    std::optional<DesktopEvent> takeEvent();
    /// An event that needs more than one message; it is taken again next time.
    void putBack(DesktopEvent event);
    std::optional<int> takeQuit();
    bool empty() const;

    /// Until something arrives or the time is over.
    void wait(std::optional<DWORD> milliseconds);
    /// The thread ends: nothing is accepted any more, and who waits for an answer gets none.
    void close();

  private:
    class Reply;

    template <class Change>
    void add(Change change);
    bool emptyLocked() const;

    mutable std::mutex changing_;
    std::condition_variable changed_;
    std::deque<std::function<void()>> calls_;
    std::deque<MSG> posted_;
    std::deque<DesktopEvent> events_;
    std::optional<int> quit_;
    std::atomic<bool> hasCalls_ = false;
    bool closed_ = false;
};

}  // namespace tovan
