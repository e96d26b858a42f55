/*
 * Moves messages from a thread's queue to the windows' procedures, and lets code wait without
 * stopping that. A loop takes a message with PeekMessage(), and process() offers it to the
 * filters, turns keys into characters and dispatches it. SendMessage() calls the procedure and
 * brings back its answer, while PostMessage() only queues. Waiting has two forms: on the ordinary
 * stack a nested Loop runs, and on a stack from runOnOwnStack() the wait is registered in the
 * thread's waits, which Loop resumes after messages. WM_QUIT is posted again by each loop it ends,
 * until run() takes it.
 */
#include "platform/window/message_loop.h"

#include <algorithm>
#include <utility>

#include "platform/base/time.h"
#include "platform/window/input.h"
#include "platform/window/internal/event_messages.h"
#include "platform/window/internal/other_processes.h"
#include "platform/window/internal/painting.h"
#include "platform/window/internal/window_thread.h"
#include "platform/window/message_arguments.h"
#include "platform/window/text_entry.h"

namespace tovan {

namespace {

/// Something that the user, or the system, wants to have done now.
bool isCommand(UINT message, WPARAM wparam) {
    // From a menu or a click, or from a key. A control's other notifications have higher codes.
    constexpr WORD kByKey = 1;
    return message == WM_COMMAND ? HIWORD(wparam) <= kByKey
                                 : message == WM_CLOSE || message == WM_QUERYENDSESSION;
}

// An end of session with wparam 0 ends no text entries.
void endTextEntries(UINT message, WPARAM wparam) {
    if (message == WM_ENDSESSION && wparam) {
        TextEntry::endAll(TextEntry::Until::endOfSession);
    } else if (isCommand(message, wparam)) {
        TextEntry::endAll(TextEntry::Until::command);
    }
}

}  // namespace

LRESULT SendMessage(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    // Before the handler runs, so that it finds the entries already ended.
    endTextEntries(message, wparam);
    if (const WindowData* own = WindowThread::ownWindow(window)) {
        return own->procedure->handle(window, message, wparam, lparam);
    }
    if (isInOtherProcess(window)) {
        return callOtherProcess(RemoteCall::send, {window, message, wparam, lparam});
    }
    // Stays 0 if the call is not carried out, for instance because the window is gone.
    LRESULT answer = 0;
    callOnThreadOf(window, [&](WindowData& data) {
        answer = data.procedure->handle(window, message, wparam, lparam);
    });
    return answer;
}

bool PostMessage(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    const MSG posted{window, message, wparam, lparam, GetTickCount(), GetCursorPos()};
    // Without a window the message goes to the calling thread's own queue.
    if (!window || WindowThread::ownWindow(window)) {
        WindowThread::current().queue().post(posted);
        return true;
    }
    if (isInOtherProcess(window)) return callOtherProcess(RemoteCall::post, posted) != 0;
    const auto queue = queueOf(window);
    if (queue) queue->post(posted);
    return queue != nullptr;
}

void PostQuitMessage(int exitCode) {
    WindowThread::current().queue().postQuit(exitCode);
}

LRESULT CallWindowProc(WNDPROC procedure, const MSG& message) {
    return procedure->handle(message.window, message.message, message.wparam, message.lparam);
}

MSG GetMessage() {
    while (true) {
        // wait() may return without a message for this caller, so the queue is asked again.
        if (const std::optional<MSG> message = PeekMessage()) return *message;
        WindowThread::current().wait(std::nullopt);
    }
}

std::optional<MSG> PeekMessage(bool remove) {
    WindowThread& thread = WindowThread::current();
    std::optional<MSG> message = thread.nextMessage();
    // PostMessage() stamps its messages; one that arrives with time 0 gets its time and mouse
    // position here.
    if (message && message->time == 0) {
        message->time = GetTickCount();
        message->point = thread.input.mouse;
    }
    if (message) thread.lastMessage = *message;
    if (!remove) thread.peeked = message;
    return message;
}

bool WaitMessage(std::optional<DWORD> milliseconds) {
    WindowThread& thread = WindowThread::current();
    const DWORD begin = GetTickCount();
    while (true) {
        thread.queue().answerCalls();
        if (thread.hasWork()) return true;
        // Subtracting unsigned numbers survives a wrap: from 0xFFFFFFF0 to 0x10 is 32. With 0
        // milliseconds the work is checked once, without waiting.
        if (milliseconds && GetTickCount() - begin >= *milliseconds) return false;
        thread.wait(milliseconds ? std::optional(begin + *milliseconds) : std::nullopt);
    }
}

void TranslateMessage(const MSG& message) {
    const bool plain = message.message == WM_KEYDOWN;
    if (!plain && message.message != WM_SYSKEYDOWN) return;
    const std::u16string characters = charactersOf(message);
    MessageQueue& queue = WindowThread::current().queue();
    // Each character is put at the front of the queue, so the last goes first: for "ab", b is
    // posted and then a ahead of it. Both come before messages that were already waiting.
    for (auto character = characters.rbegin(); character != characters.rend(); ++character) {
        MSG typed = message;
        typed.message = plain ? WM_CHAR : WM_SYSCHAR;
        typed.wparam = *character;
        queue.postFirst(typed);
    }
}

LRESULT DispatchMessage(const MSG& message) {
    if (message.message == WM_PAINT) {
        sendPaint(message.window);
        return 0;
    }
    return SendMessage(message.window, message.message, message.wparam, message.lparam);
}

// Filters

MessageFilter::MessageFilter(PreTranslate preTranslate)
    : preTranslate_(std::make_shared<PreTranslate>(std::move(preTranslate))) {
    WindowThread::current().filters.push_back(preTranslate_);
}

MessageFilter::~MessageFilter() {
    // Only emptied, not erased, because isFiltered() may be walking the list by index. The current
    // thread must be the one that the filter was added on.
    std::ranges::replace(WindowThread::current().filters, preTranslate_, nullptr);
}

namespace {

bool isFiltered(MSG& message) {
    WindowThread& thread = WindowThread::current();
    auto& filters = thread.filters;
    ++thread.runningFilters;
    bool consumed = false;
    // Filters may add and remove filters, themselves too.
    for (std::size_t i = filters.size(); i-- > 0 && !consumed;) {
        if (const auto filter = filters[i]) consumed = (*filter)(message);
    }
    // A filter may run a loop that filters in turn. Only the outermost call erases the empty
    // places, so the indices of the others stay valid.
    if (--thread.runningFilters == 0) std::erase(filters, nullptr);
    return consumed;
}

enum class Step { handled, idle, quit };

/// One loop on the ordinary stack.
class Loop {
  public:
    /// Handles the next message and resumes who has waited for that. WM_QUIT stays for the loop
    /// around this one.
    Step next() {
        std::optional<MSG> message = PeekMessage();
        if (message && message->message == WM_QUIT) {
            // Ends the waits begun since this loop started; older ones belong to the loops around
            // it.
            thread_.waits.endSince(begin_);
            PostQuitMessage(static_cast<int>(message->wparam));
            return Step::quit;
        }
        if (message) MessageLoop::process(*message);
        // Done even without a message. A resumed wait counts as handled, because it may have made
        // new work, and the thread must not go to sleep before looking again.
        const bool resumed = thread_.waits.resume();
        return message || resumed ? Step::handled : Step::idle;
    }

  private:
    WindowThread& thread_ = WindowThread::current();
    const int begin_ = thread_.waits.mark();
};

}  // namespace

void runOnOwnStack(std::function<void()> work) {
    WindowThread::current().waits.run(std::move(work));
}

const void* currentStack() {
    return WindowThread::current().waits.stack();
}

int MessageLoop::run() {
    WindowThread& thread = WindowThread::current();
    // The condition is never true, so on the ordinary stack only WM_QUIT gets past this line. The
    // loop has posted it again, and takeQuit() removes it and gives the exit code.
    runUntil([] { return false; });
    endWaits();
    return thread.queue().takeQuit().value_or(0);
}

bool MessageLoop::runUntil(const std::function<bool()>& done) {
    WindowThread& thread = WindowThread::current();
    // A nested loop here would hold up the other stacks, so the wait is handed over. A condition
    // that is already true returns at once.
    if (currentStack()) return done() || thread.waits.until(done);
    for (Loop loop; !done();) {
        const Step step = loop.next();
        if (step == Step::quit) return false;
        // Asked again just before sleeping, since this wait has no end of its own.
        if (step == Step::idle && !done()) thread.wait(std::nullopt);
    }
    return true;
}

// Handles at least what is there: with 0 milliseconds it returns at the first idle moment. While
// messages keep coming it goes on past the end. False means that WM_QUIT came.
bool MessageLoop::pump(DWORD milliseconds) {
    WindowThread& thread = WindowThread::current();
    const DWORD end = GetTickCount() + milliseconds;
    const auto isOver = [&] { return !isEarlier(GetTickCount(), end); };
    if (currentStack()) {
        return thread.waits.until([&] { return isOver() && !thread.hasWork(); }, end);
    }
    for (Loop loop;;) {
        const Step step = loop.next();
        if (step == Step::quit) return false;
        if (step == Step::idle && isOver()) return true;
        if (step == Step::idle) thread.wait(end);
    }
}

void MessageLoop::endWaits() {
    WindowThread::current().waits.endSince(0);
}

void MessageLoop::process(MSG& message) {
    std::vector<HWND>& handling = WindowThread::current().handling;
    // Looked up before the message is handled, as the window may be gone afterwards. Nested loops
    // add their own entries, and each call removes its own.
    handling.push_back(GetTopLevelWindow(message.window));
    if (!isFiltered(message)) {
        TranslateMessage(message);
        DispatchMessage(message);
    }
    handling.pop_back();
}

// Timers

WPARAM SetTimer(HWND window, WPARAM id, DWORD milliseconds) {
    const DWORD now = GetTickCount();
    if (!window) return WindowThread::current().timers.set(window, id, milliseconds, now);
    // The timer belongs to the window's thread, whichever thread sets it. KillTimer() chooses the
    // list in the same way, so it needs the same window and number.
    return with(window, [&](WindowData& data) {
        return data.thread->timers.set(window, id, milliseconds, now);
    });
}

bool KillTimer(HWND window, WPARAM id) {
    if (!window) return WindowThread::current().timers.kill(window, id);
    return with(window, [&](WindowData& data) { return data.thread->timers.kill(window, id); });
}

}  // namespace tovan
