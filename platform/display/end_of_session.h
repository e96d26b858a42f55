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

/// An end that cannot be refused, only put off: windows that are busy, as with a recording, are
/// asked again and again until all agree. Nobody tells them that the session goes on.
class InsistentEnd {
  public:
    static constexpr std::chrono::milliseconds kInterval{500};
    /// For a dialog. A task that asks for a disc would otherwise stay busy for good.
    static constexpr std::chrono::seconds kPatience{15};

    explicit InsistentEnd(std::shared_ptr<MessageQueue> program);

    /// To be called at every interval. A dialog that stays unanswered is cancelled.
    void ask();
    /// The same when nobody sees the windows, or could answer: dialogs are cancelled at once.
    void askUnattended();

  private:
    struct Progress;

    /// `patience` is counted in intervals.
    void askWith(int patience);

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
