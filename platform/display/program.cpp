#include "platform/display/program.h"

#include <errno.h>

#include <QGuiApplication>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <future>

#include "platform/display/display_loss.h"
#include "platform/display/end_of_session.h"
#include "platform/display/screen_desktop.h"
#include "platform/display/session_watch.h"
#include "platform/display/sleep_watch.h"
#include "platform/display/x_display.h"
#include "platform/system/modules.h"
#include "platform/window/error_guard.h"
#include "platform/window/internal/window_thread.h"

namespace tovan {

namespace {

using namespace display;
using Program = std::function<int()>;

std::string_view variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

/// Qt's name for the kind of display that the environment names; empty for none.
std::string displayKind() {
    if (isOffscreenWanted()) return "";
    if (const auto wanted = variable("QT_QPA_PLATFORM"); !wanted.empty())
        return std::string(wanted);
    // Only under X can windows place themselves, and most other displays serve it as well.
    if (!variable("DISPLAY").empty()) return "xcb";
    return variable("WAYLAND_DISPLAY").empty() ? "" : "wayland";
}

bool isWaylandDisplayThere() {
    if (std::getenv("WAYLAND_SOCKET")) return true;
    const char* folder = std::getenv("XDG_RUNTIME_DIR");
    const char* name = std::getenv("WAYLAND_DISPLAY");
    std::error_code failed;
    return is_socket(std::filesystem::path(folder ? folder : "") / (name ? name : "wayland-0"),
                     failed);
}

[[noreturn]] void endAtOnce(int exitCode) {
    std::fflush(nullptr);
    std::_Exit(exitCode);
}

/// Takes the place of the display's thread for good: Qt cannot go on, not even to its own end. The
/// program's thread can, and finishes what it is doing.
[[noreturn]] void endWithoutDisplay(std::shared_ptr<MessageQueue> program,
                                    const std::shared_future<int>& exitCode) {
    EndRequest end(std::move(program), {});
    do {
        end.goOn();
    } while (exitCode.wait_for(EndRequest::kInterval) != std::future_status::ready);
    endAtOnce(exitCode.get());
}

std::shared_ptr<MessageQueue> ownQueue() {
    return WindowThread::current().queue().shared_from_this();
}

int runWithoutDisplay(const Program& program) {
    const EndSignals ending(ownQueue());
    return guarded(program, EXIT_FAILURE);
}

int runOnDisplay(std::string kind, const Program& program) {
    char option[] = "-platform";
    char* arguments[] = {program_invocation_short_name, option, kind.data(), nullptr};
    int count = 3;
    QGuiApplication application(count, arguments);
    QGuiApplication::setQuitOnLastWindowClosed(false);
    // Numbers in files keep their decimal point, whatever the user's language is.
    std::setlocale(LC_NUMERIC, "C");

    DisplayState state;
    DisplayServer server(state);
    ScreenDesktop screen(server, state);
    setDesktop(&screen);
    std::promise<std::shared_ptr<MessageQueue>> queue;
    std::promise<int> ended;
    const std::shared_future<int> exitCode = ended.get_future();
    std::thread thread([&] {
        queue.set_value(ownQueue());
        ended.set_value_at_thread_exit(runWithoutDisplay(program));
        QMetaObject::invokeMethod(
            &application, [] { QCoreApplication::exit(); }, Qt::QueuedConnection);
    });
    const std::shared_ptr<MessageQueue> programQueue = queue.get_future().get();
    const DisplayLoss loss([&] {
        state.set(&DisplayState::Values::lost, true);
        endWithoutDisplay(programQueue, exitCode);
    });
    const SessionWatch session(programQueue);
    const SleepWatch sleep(programQueue);
    QCoreApplication::exec();
    thread.join();
    setDesktop(nullptr);
    return exitCode.get();
}

}  // namespace

bool isOffscreenWanted() {
    return variable("QT_QPA_PLATFORM") == "offscreen";
}

int runProgram(const Program& program) {
    const std::string kind = displayKind();
    if ((kind == "xcb" && !isXDisplayThere()) || (kind == "wayland" && !isWaylandDisplayThere())) {
        std::fprintf(stderr, "The display does not answer.\n");
        return EXIT_FAILURE;
    }
    const int exitCode = kind.empty() ? runWithoutDisplay(program) : runOnDisplay(kind, program);
    // Work that was left to a sleeping disk may still run.
    if (isCodeKept()) endAtOnce(exitCode);
    return exitCode;
}

}  // namespace tovan
