#pragma once

#include <functional>
#include <memory>
#include <thread>

#include "platform/system/descriptor.h"
#include "platform/window/internal/message_queue.h"

namespace tovan::display {

/// Asks the program's windows whether it may end. Returns at once; `answer` hears what they say, on
/// the program's thread.
void askToEnd(MessageQueue& program, std::function<void(bool mayEnd)> answer);
/// Tells them that it does end now, and ends the program's message loop.
void endProgram(MessageQueue& program);

/// Lets the program end in good order when the system or a terminal asks for it by a signal. The
/// second signal of a kind ends it at once.
class EndSignals {
  public:
    explicit EndSignals(std::shared_ptr<MessageQueue> program);
    EndSignals(const EndSignals&) = delete;
    EndSignals& operator=(const EndSignals&) = delete;
    ~EndSignals();

  private:
    Descriptor reading_;
    std::thread listening_;
};

}  // namespace tovan::display
