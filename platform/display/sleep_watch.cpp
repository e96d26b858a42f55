#include "platform/display/sleep_watch.h"

#include <fcntl.h>
#include <poll.h>

#include <iterator>
#include <system_error>

#include "platform/system/login_manager.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/message_loop.h"
#include "platform/window/session_change.h"

namespace tovan::display {
namespace {

constexpr char kSession[] = "org.freedesktop.login1.Session";

void tellWindows(UINT message, WPARAM event) {
    for (const auto& [window, how] : TopLevels::all().list()) SendMessage(window, message, event);
}

/// Whether a PropertiesChanged signal says that a session is no longer the active one.
bool tellsOfLeaving(sd_bus_message* signal) {
    const char* name = "";
    if (sd_bus_message_read(signal, "s", &name) <= 0 || name != std::string_view(kSession)) {
        return false;
    }
    sd_bus_message_enter_container(signal, 'a', "{sv}");
    while (sd_bus_message_enter_container(signal, 'e', "sv") > 0) {
        int active = 1;
        sd_bus_message_read(signal, "s", &name);
        if (name == std::string_view("Active")) {
            return sd_bus_message_read(signal, "v", "b", &active) > 0 && !active;
        }
        sd_bus_message_skip(signal, "v");
        sd_bus_message_exit_container(signal);
    }
    return false;
}

void watchSession(sd_bus* bus, MessageQueue& program) {
    static constexpr auto changed = [](sd_bus_message* signal, void* program, sd_bus_error*) {
        if (tellsOfLeaving(signal)) {
            static_cast<MessageQueue*>(program)->callLater(
                [] { tellWindows(WM_WTSSESSION_CHANGE, WTS_CONSOLE_DISCONNECT); });
        }
        return 0;
    };
    const auto found = [](sd_bus_message* reply, void* program, sd_bus_error*) {
        const char* path = nullptr;
        if (sd_bus_message_read(reply, "o", &path) <= 0) return 0;
        sd_bus_match_signal(sd_bus_message_get_bus(reply), nullptr, nullptr, path,
                            "org.freedesktop.DBus.Properties", "PropertiesChanged", changed,
                            program);
        return 0;
    };
    sd_bus_call_method_async(bus, nullptr, kLoginManager.name, kLoginManager.path,
                             kLoginManager.interface, "GetSession", found, &program, "s", "auto");
}

}  // namespace

SleepWatch::SleepWatch(std::shared_ptr<MessageQueue> program) : program_(std::move(program)) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::system_error(errno, std::generic_category());
    ended_ = Descriptor(ends[0]);
    running_ = Descriptor(ends[1]);
    listening_ = std::thread([this] { listen(); });
}

SleepWatch::~SleepWatch() {
    running_.close();
    listening_.join();
}

void SleepWatch::listen() {
    const SystemBus bus = openSystemBus();
    // Without one there is nobody who would tell.
    if (!bus) return;
    const auto heard = [](sd_bus_message* message, void* watch, sd_bus_error*) {
        int fallsAsleep = 0;
        sd_bus_message_read(message, "b", &fallsAsleep);
        static_cast<SleepWatch*>(watch)->tell(fallsAsleep);
        return 0;
    };
    sd_bus_match_signal(bus.get(), nullptr, nullptr, kLoginManager.path, kLoginManager.interface,
                        "PrepareForSleep", heard, this);
    watchSession(bus.get(), *program_);
    while (true) {
        if (!delay_ && !asleep_) {
            delay_ = keepAwake(bus.get(), "sleep", "Work is brought to a good end", "delay");
        }
        const int handled = sd_bus_process(bus.get(), nullptr);
        if (handled < 0) return;
        if (handled > 0) continue;
        pollfd waited[] = {{sd_bus_get_fd(bus.get()), POLLIN, 0}, {ended_.get(), 0, 0}};
        poll(waited, std::size(waited), -1);
        if (waited[1].revents) return;
    }
}

void SleepWatch::tell(bool fallsAsleep) {
    asleep_ = fallsAsleep;
    // The machine waits until the windows have heard, or the program has ended.
    program_->callLater([fallsAsleep, delay = std::make_shared<Descriptor>(std::move(delay_))] {
        tellWindows(WM_POWERBROADCAST, fallsAsleep ? PBT_APMSUSPEND : PBT_APMRESUMEAUTOMATIC);
    });
}

}  // namespace tovan::display
