/*
 * Answers "Inhibit" with the write end of a pipe, and later learns from the read end whether every
 * copy of it has been closed.
 */
#include "platform/testing/login_manager.h"

#include <fcntl.h>
#include <poll.h>

#include <string_view>
#include <system_error>

#include "platform/system/login_manager.h"

namespace tovan {

LoginManager::LoginManager() {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::system_error(errno, std::generic_category());
    watched_ = Descriptor(ends[0]);
    lock_ = Descriptor(ends[1]);
    bus_.emplace([this](sd_bus_message* call) { answer(call); });
}

bool LoginManager::released() {
    // The bus goes first, since answer() uses lock_. The own write end must be closed too, or the
    // pipe could not hang up; poll() reports POLLHUP even when no events are asked for.
    bus_.reset();
    lock_ = Descriptor();
    pollfd state{.fd = watched_.get(), .events = 0, .revents = 0};
    return poll(&state, 1, 0) == 1 && (state.revents & POLLHUP);
}

void LoginManager::answer(sd_bus_message* call) {
    if (!sd_bus_message_is_method_call(call, nullptr, "Inhibit")) return;
    const char* mode = "";
    sd_bus_message_skip(call, "sss");
    sd_bus_message_read(call, "s", &mode);
    sd_bus_reply_method_return(call, "h", lock_.get());
    // The lock is sent before the signals, and only a "delay" uses up the one sleep.
    if (mode != std::string_view("delay") || hasSlept_.exchange(true)) return;
    for (const int begins : {1, 0}) {
        sd_bus_emit_signal(sd_bus_message_get_bus(call), kLoginManager.path,
                           kLoginManager.interface, "PrepareForSleep", "b", begins);
    }
}

}  // namespace tovan
