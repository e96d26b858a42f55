#include "platform/display/sleep_watch.h"

#include <fcntl.h>
#include <poll.h>

#include <iterator>
#include <system_error>

#include "platform/system/login_manager.h"
#include "platform/window/internal/top_levels.h"
#include "platform/window/message_loop.h"

namespace tovan::display {
namespace {

void tellWindows(PowerEvent event) {
    for (const auto& [window, how] : TopLevels::all().list())
        SendMessage(window, WM_POWERBROADCAST, event);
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
        tellWindows(fallsAsleep ? PBT_APMSUSPEND : PBT_APMRESUMEAUTOMATIC);
    });
}

}  // namespace tovan::display
