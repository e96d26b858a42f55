#pragma once

#include <memory>
#include <thread>

#include "platform/system/descriptor.h"
#include "platform/window/internal/message_queue.h"

namespace tovan::display {

/// Tells the program's windows by WM_POWERBROADCAST that the machine is about to fall asleep, which
/// it does once they have heard, and that it is awake again. Nobody is asked before: who must not
/// be interrupted says so by a SleepInhibitor. Since logind tells that too, it also
/// sends WM_WTSSESSION_CHANGE.
class SleepWatch {
  public:
    explicit SleepWatch(std::shared_ptr<MessageQueue> program);
    SleepWatch(const SleepWatch&) = delete;
    SleepWatch& operator=(const SleepWatch&) = delete;
    ~SleepWatch();

  private:
    void listen();
    void tell(bool fallsAsleep);

    const std::shared_ptr<MessageQueue> program_;
    /// The machine does not fall asleep as long as this is open.
    Descriptor delay_;
    bool asleep_ = false;
    /// Closing the first one is seen at the second one, and ends the thread.
    Descriptor running_;
    Descriptor ended_;
    std::thread listening_;
};

}  // namespace tovan::display
