#include "platform/display/end_of_session.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <map>
#include <system_error>

#include "platform/dialogs/dialog.h"
#include "platform/dialogs/modal_run.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/message_loop.h"
#include "platform/window/text_entry.h"

namespace tovan::display {

namespace {

/// The session may end any time after the question, so who is busy should refuse now.
constexpr LPARAM ENDSESSION_LOGOFF = static_cast<std::int32_t>(0x80000000);
/// The user has heard of a refusal already, or cannot hear of it.
constexpr LPARAM ENDSESSION_CRITICAL = 0x40000000;

void tellWindows(bool ends) {
    for (const auto& [window, how] : TopLevels::all().list())
        SendMessage(window, WM_ENDSESSION, ends, ENDSESSION_LOGOFF);
}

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
class DialogPatience {
  public:
    /// Ends those that it has found more often than that.
    void look(int patience) {
        std::map<HWND, int> open;
        for (const auto& [window, how] : TopLevels::all().list()) {
            if (!ModalRun::of(window)) continue;
            open[window] = timesSeen_[window] + 1;
            if (open[window] <= patience) continue;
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

struct InsistentEnd::Progress {
    /// A question is on its way, or all have agreed.
    std::atomic<bool> waits = false;
    std::atomic<bool> quietly = false;
    /// For the program's thread only.
    DialogPatience dialogs;
};

InsistentEnd::InsistentEnd(std::shared_ptr<MessageQueue> program)
    : program_(std::move(program)), progress_(std::make_shared<Progress>()) {}

void InsistentEnd::ask() {
    askWith(kPatience / kInterval);
}

void InsistentEnd::askUnattended() {
    progress_->quietly = true;
    askWith(0);
}

void InsistentEnd::askWith(int patience) {
    program_->callLater([progress = progress_, patience] { progress->dialogs.look(patience); });
    if (progress_->waits.exchange(true)) return;
    program_->callLater([progress = progress_] {
        const LPARAM manner = progress->quietly.exchange(true) ? ENDSESSION_CRITICAL : 0;
        if (allWindowsAgree(ENDSESSION_LOGOFF | manner)) return endNow();
        progress->waits = false;
    });
}

EndSignals::EndSignals(std::shared_ptr<MessageQueue> program) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::system_error(errno, std::generic_category());
    reading_ = Descriptor(ends[0]);
    writing = ends[1];
    listening_ = std::thread([this, program = std::move(program)] {
        InsistentEnd end(program);
        pollfd pipe{reading_.get(), POLLIN, 0};
        for (int patience = -1;; patience = InsistentEnd::kInterval.count()) {
            int ready = 0;
            do {
                ready = poll(&pipe, 1, patience);
            } while (ready < 0 && errno == EINTR);
            char what = kEnd;
            if (ready && (read(pipe.fd, &what, 1) != 1 || what == kStop)) return;
            end.ask();
        }
    });
    handleSignals([](int) { write(kEnd); });
}

EndSignals::~EndSignals() {
    handleSignals(SIG_DFL);
    write(kStop);
    listening_.join();
    close(writing);
}

}  // namespace tovan::display
