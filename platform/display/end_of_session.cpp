/*
 * Carries a request to end to the program's windows, which are asked and told by messages on the
 * program's thread. A signal handler only writes a byte into a pipe; the thread of EndSignals
 * reads it, makes an EndRequest and calls that at every interval until it is over. Each call
 * queues one round, so a busy program gets to it when it can. Request and queued rounds share one
 * Progress, of which the listening thread reads only `isOver`.
 */
#include "platform/display/end_of_session.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <map>
#include <optional>
#include <system_error>

#include "platform/dialogs/dialog.h"
#include "platform/dialogs/modal_run.h"
#include "platform/window/internal/event_messages.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/message_loop.h"
#include "platform/window/session_change.h"
#include "platform/window/text_entry.h"

namespace tovan::display {

namespace {

void tellWindows(bool ends) {
    for (const auto& [window, how] : TopLevels::all().list())
        SendMessage(window, WM_ENDSESSION, ends, ENDSESSION_LOGOFF);
}

// Stops at the first window that answers 0; those after it are not asked. Without windows the
// answer is yes.
bool allWindowsAgree(LPARAM reason) {
    const auto windows = TopLevels::all().list();
    return std::ranges::all_of(windows, [&](const TopLevels::Entry& entry) {
        return SendMessage(entry.window, WM_QUERYENDSESSION, 0, reason) != 0;
    });
}

void endNow() {
    tellWindows(true);
    PostQuitMessage(0);
}

constexpr std::array kSignals{SIGTERM, SIGINT, SIGHUP};
constexpr char kStop = 0;
constexpr char kEnd = 1;

/// Written to by signal handlers, which may do little else.
int writing = -1;

void write(char what) {
    [[maybe_unused]] const ssize_t written = ::write(writing, &what, 1);
}

void handleSignals(void (*handler)(int)) {
    struct sigaction action {};
    action.sa_handler = handler;
    for (const int signal : kSignals) {
        // Interrupted system calls go on after the handler. For SIGINT the first signal also
        // restores the default, so that a second one ends the process.
        action.sa_flags = SA_RESTART | (signal == SIGINT ? static_cast<int>(SA_RESETHAND) : 0);
        struct sigaction before {};
        sigaction(signal, nullptr, &before);
        // Who started the program in the background may have switched them off.
        if (before.sa_handler != SIG_IGN) sigaction(signal, &action, nullptr);
    }
}

}  // namespace

void askToEnd(MessageQueue& program, std::function<void(bool mayEnd)> answer) {
    program.callLater([answer = std::move(answer)] {
        const bool mayEnd = allWindowsAgree(ENDSESSION_LOGOFF);
        if (!mayEnd) tellWindows(false);
        answer(mayEnd);
    });
}

void endProgram(MessageQueue& program) {
    program.callLater(endNow);
}

/// Cancels the modal dialogs that nobody answers.
class DialogTimeout {
  public:
    /// Ends those that it has found more often than that.
    void look(int timeout) {
        // Filled anew from the dialogs open now, so that one that has closed loses its count.
        std::map<HWND, int> open;
        for (const auto& [window, how] : TopLevels::all().list()) {
            if (!ModalRun::of(window)) continue;
            open[window] = timesSeen_[window] + 1;
            // With a timeout of 30, looks 1 to 30 leave the dialog alone and the 31st cancels it.
            // With 0 the first look does.
            if (open[window] <= timeout) continue;
            // Nobody has chosen to cancel it.
            TextEntry::endAll(TextEntry::Until::endOfSession);
            EndDialog(window, IDCANCEL);
            // Its loop looks at that only after a message.
            PostMessage(window, WM_NULL);
        }
        timesSeen_ = std::move(open);
    }

  private:
    std::map<HWND, int> timesSeen_;
};

/// For the program's thread, but for `isOver`.
struct EndRequest::Progress {
    const bool isAttended;
    /// With a dialog, in intervals.
    const int timeout;
    int timesAsked = 0;
    std::atomic<bool> isOver = false;
    // A window may open a dialog before it answers, and that dialog's loop runs the next rounds
    // inside this one. They must not ask again.
    bool isAsking = false;
    /// What the user had done when they were told that something holds up the end.
    std::optional<unsigned> actsWhenTold;
    DialogTimeout dialogs;

    void goOn() {
        // Rounds queued before the end of the request still arrive.
        if (isOver) return;
        if (actsWhenTold && countOfActs() != *actsWhenTold) {
            isOver = true;
            return tellWindows(false);
        }
        // Comes before the check of `isAsking`: a question that hangs on a dialog can only be
        // freed by these inner rounds.
        dialogs.look(timeout);
        if (isAsking) return;
        isAsking = true;
        isOver = mayEnd();
        isAsking = false;
        if (isOver) endNow();
    }

    bool mayEnd() {
        // Who is not busy has nothing to ask, as all work is kept.
        constexpr LPARAM kUnheard = ENDSESSION_LOGOFF | ENDSESSION_CRITICAL;
        // 2 s in intervals of 500 ms make four rounds. From the fifth on, ENDSESSION_CLOSEAPP is
        // added.
        if (timesAsked++ < kTimeToFinish / kInterval) return allWindowsAgree(kUnheard);
        if (allWindowsAgree(kUnheard | ENDSESSION_CLOSEAPP)) return true;
        if (!isAttended || actsWhenTold) return false;
        // Counted before the windows are asked, so that anything the user does while they answer
        // already counts. This happens once per request.
        actsWhenTold = countOfActs();
        return allWindowsAgree(ENDSESSION_LOGOFF);
    }
};

EndRequest::EndRequest(std::shared_ptr<MessageQueue> program, std::chrono::milliseconds timeout)
    : program_(std::move(program)),
      progress_(new Progress{.isAttended = timeout.count() > 0,
                             .timeout = static_cast<int>(timeout / kInterval)}) {}

bool EndRequest::goOn() {
    if (progress_->isOver) return false;
    // The round holds the progress itself, so it may run after the request is gone.
    program_->callLater([progress = progress_] { progress->goOn(); });
    return true;
}

EndSignals::EndSignals(std::shared_ptr<MessageQueue> program) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::system_error(errno, std::generic_category());
    reading_ = Descriptor(ends[0]);
    writing = ends[1];
    listening_ = std::thread([this, program = std::move(program)] {
        std::optional<EndRequest> request;
        pollfd pipe{reading_.get(), POLLIN, 0};
        while (true) {
            int ready = 0;
            do {
                // Without a request it sleeps until a byte comes; with one it wakes for the next
                // round.
                ready = poll(&pipe, 1, request ? EndRequest::kInterval.count() : -1);
            } while (ready < 0 && errno == EINTR);
            char what = kEnd;
            if (ready && (read(pipe.fd, &what, 1) != 1 || what == kStop)) return;
            // A further signal replaces the request by one whose counts start at zero. If nothing
            // was ready, the wait has run out, which happens only while there is a request.
            if (ready) request.emplace(program);
            if (!request->goOn()) request.reset();
        }
    });
    // Comes last, as a handler needs `writing` and somebody who reads.
    handleSignals([](int) { write(kEnd); });
}

// The handlers go first, so that none writes into a closed pipe. The thread has to read the stop
// byte and end before the descriptor is closed.
EndSignals::~EndSignals() {
    handleSignals(SIG_DFL);
    write(kStop);
    listening_.join();
    close(writing);
}

}  // namespace tovan::display
