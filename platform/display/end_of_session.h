#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <thread>

#include "platform/system/descriptor.h"
#include "platform/window/internal/message_queue.h"

namespace tovan::display {

/// Asks the program's windows whether it may end. Returns at once; `answer` hears what they say, on
/// the program's thread. If one refuses, all hear that the session goes on.
void askToEnd(MessageQueue& program, std::function<void(bool mayEnd)> answer);
/// Tells them that it does end now, and ends the program's message loop.
void endProgram(MessageQueue& program);

/// One request to end that comes without a question to anybody, as by a signal. Windows that are
/// busy can only put it off: they are asked again until all agree, and what they ask meanwhile is
/// cancelled. After a moment only a disc that would be spoiled is a reason, since other work may
/// wait for a disk that never answers. All this is for a program that nobody uses any more. If
/// somebody does once they have been told what holds up the end, the session goes on for them and
/// the request is over.
class EndRequest {
  public:
    static constexpr std::chrono::milliseconds kInterval{500};
    /// For work that can be done again.
    static constexpr std::chrono::seconds kTimeToFinish{2};
    /// For a dialog. A task that asks for a disc would otherwise stay busy for good.
    static constexpr std::chrono::seconds kTimeout{15};

    /// Without `timeout`, nobody sees the windows or could answer.
    explicit EndRequest(std::shared_ptr<MessageQueue> program,
                        std::chrono::milliseconds timeout = kTimeout);

    /// To be called at every interval while this answers true.
    bool goOn();

  private:
    struct Progress;

    const std::shared_ptr<MessageQueue> program_;
    const std::shared_ptr<Progress> progress_;
};

/// Lets the program end in good order when the system or a terminal asks for it by a signal. Only
/// a second SIGINT, of a person who insists, ends it at once.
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
