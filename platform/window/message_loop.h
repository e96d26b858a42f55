#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "platform/window/message_record.h"
#include "platform/window/messages.h"

/// Sending, queueing and waiting for messages. Every thread that makes windows has a queue of its
/// own; its windows are only ever called on that thread.
namespace tovan {

/// Has the message answered. From another thread it waits for the answer, which comes while the
/// window's thread waits for messages or sends one itself.
LRESULT SendMessage(HWND window, UINT message, WPARAM wparam = 0, LPARAM lparam = 0);
/// Leaves the message to the window's loop. Without a window it goes to the calling thread.
bool PostMessage(HWND window, UINT message, WPARAM wparam = 0, LPARAM lparam = 0);
/// Ends the calling thread's loops, once what is queued has been handled.
void PostQuitMessage(int exitCode);
LRESULT CallWindowProc(WNDPROC procedure, const MSG& message);

/// The next message, after waiting for one. WM_QUIT is a message like any other here.
MSG GetMessage();
/// The next message if there is one.
std::optional<MSG> PeekMessage(bool remove = true);
/// Waits until there is a message or the time is over; false when it is over.
bool WaitMessage(std::optional<DWORD> milliseconds = std::nullopt);
/// Makes characters of key messages.
void TranslateMessage(const MSG& message);
LRESULT DispatchMessage(const MSG& message);

/// Sees every queued message of its thread before it is translated, as long as it exists. The
/// newest filter is asked first; the first that answers true has consumed the message.
class MessageFilter {
  public:
    using PreTranslate = std::function<bool(MSG&)>;
    explicit MessageFilter(PreTranslate preTranslate);
    ~MessageFilter();
    MessageFilter(const MessageFilter&) = delete;
    MessageFilter& operator=(const MessageFilter&) = delete;

  private:
    std::shared_ptr<PreTranslate> preTranslate_;
};

/// Does work that may ask something or wait, on a stack of its own. Returns when the work is over
/// or waits for the first time; from then on it holds up nobody, and goes on as soon as its wait is
/// over, whatever else still waits. So nothing that lives on the caller's stack may be used after a
/// wait. What the work throws is reported like an error of a message handler.
void runOnOwnStack(std::function<void()> work);
/// Tells the stacks of a thread apart; null on its ordinary one.
const void* currentStack();

/// Runs the thread's messages through the filters and to their windows. Loops nest on the thread's
/// ordinary stack; elsewhere they leave the messages to these and only wait.
class MessageLoop {
  public:
    /// Until WM_QUIT; returns its exit code.
    static int run();
    /// Until `done` answers true, which is asked after every message. WM_QUIT ends it too, after
    /// the waits that began meanwhile, and is posted again for the loop around it; false then.
    static bool runUntil(const std::function<bool()>& done);
    /// What is there now, then waits for more until the time is over. WM_QUIT as above.
    static bool pump(DWORD milliseconds);
    /// For who is about to take away what waits on stacks of their own may use: ends them all, as
    /// at WM_QUIT. Loops that run() has ended have none left.
    static void endWaits();
    /// Filters, translates and dispatches one message.
    static void process(MSG& message);
};

// Timers
/// Sends WM_TIMER again and again until killed. With a time of 0 the first one comes as soon as
/// nothing else is queued. A second call with the same id only changes the time; without a window
/// the timer gets a new id, which is returned.
WPARAM SetTimer(HWND window, WPARAM id, DWORD milliseconds);
bool KillTimer(HWND window, WPARAM id);

}  // namespace tovan
