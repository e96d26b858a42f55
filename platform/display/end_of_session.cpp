#include "platform/display/end_of_session.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <system_error>

#include "platform/window/internal/top_levels.h"
#include "platform/window/message_loop.h"

namespace tovan::display {

namespace {

/// The session may end any time after the question, so who is busy should refuse now.
constexpr LPARAM ENDSESSION_LOGOFF = static_cast<std::int32_t>(0x80000000);

void tellWindows(bool ends) {
    for (const auto& [window, how] : TopLevels::all().list())
        SendMessage(window, WM_ENDSESSION, ends, ENDSESSION_LOGOFF);
}

bool allWindowsAgree() {
    const auto windows = TopLevels::all().list();
    const bool agreed = std::ranges::all_of(windows, [](const TopLevels::Entry& entry) {
        return SendMessage(entry.window, WM_QUERYENDSESSION, 0, ENDSESSION_LOGOFF) != 0;
    });
    if (!agreed) tellWindows(false);
    return agreed;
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
    action.sa_flags = SA_RESTART | static_cast<int>(SA_RESETHAND);
    for (const int signal : kSignals) {
        struct sigaction before {};
        sigaction(signal, nullptr, &before);
        // Who started the program in the background may have switched them off.
        if (before.sa_handler != SIG_IGN) sigaction(signal, &action, nullptr);
    }
}

}  // namespace

void askToEnd(MessageQueue& program, std::function<void(bool mayEnd)> answer) {
    program.callLater([answer = std::move(answer)] { answer(allWindowsAgree()); });
}

void endProgram(MessageQueue& program) {
    program.callLater([] {
        tellWindows(true);
        PostQuitMessage(0);
    });
}

EndSignals::EndSignals(std::shared_ptr<MessageQueue> program) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::system_error(errno, std::generic_category());
    reading_ = Descriptor(ends[0]);
    writing = ends[1];
    listening_ = std::thread([this, program = std::move(program)] {
        char what = kStop;
        while (read(reading_.get(), &what, 1) == 1 && what != kStop) {
            askToEnd(*program, [program](bool mayEnd) {
                if (mayEnd) endProgram(*program);
            });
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
