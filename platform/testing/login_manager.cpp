#include "platform/testing/login_manager.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <systemd/sd-bus.h>

#include <cstdlib>
#include <string>
#include <string_view>
#include <system_error>

#include "platform/system/login_manager.h"

namespace tovan {

LoginManager::LoginManager() : listening_(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    const std::string path = std::string(std::getenv("XDG_RUNTIME_DIR")) + "/bus";
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    bind(listening_.get(), reinterpret_cast<sockaddr*>(&address), sizeof address);
    listen(listening_.get(), 1);
    setenv("DBUS_SYSTEM_BUS_ADDRESS", ("unix:path=" + path).c_str(), 1);
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::system_error(errno, std::generic_category());
    watched_ = Descriptor(ends[0]);
    lock_ = Descriptor(ends[1]);
    thread_ = std::jthread([this] { serve(); });
}

bool LoginManager::released() {
    thread_ = {};
    lock_ = Descriptor();
    pollfd state{.fd = watched_.get(), .events = 0, .revents = 0};
    return poll(&state, 1, 0) == 1 && (state.revents & POLLHUP);
}

void LoginManager::serve() {
    sd_bus* bus = nullptr;
    sd_bus_new(&bus);
    const int caller = accept(listening_.get(), nullptr, nullptr);
    sd_bus_set_fd(bus, caller, caller);
    sd_bus_set_server(bus, 1, SD_ID128_MAKE(1, 2, 3, 4, 5, 6, 7, 8, 9, a, b, c, d, e, f, 0));
    sd_bus_set_anonymous(bus, 1);
    sd_bus_negotiate_fds(bus, 1);
    sd_bus_start(bus);
    const auto tellOfSleep = [&](int begins) {
        sd_bus_emit_signal(bus, kLoginManager.path, kLoginManager.interface, "PrepareForSleep", "b",
                           begins);
    };
    bool hasSlept = false;
    for (sd_bus_message* message = nullptr; sd_bus_process(bus, &message) >= 0;) {
        if (!message) {
            sd_bus_wait(bus, UINT64_MAX);
        } else if (sd_bus_message_is_method_call(message, nullptr, "Hello")) {
            sd_bus_reply_method_return(message, "s", ":1.1");
        } else if (sd_bus_message_is_method_call(message, nullptr, "AddMatch")) {
            sd_bus_reply_method_return(message, "");
        } else if (sd_bus_message_is_method_call(message, nullptr, "Inhibit")) {
            const char* mode = "";
            sd_bus_message_skip(message, "sss");
            sd_bus_message_read(message, "s", &mode);
            sd_bus_reply_method_return(message, "h", lock_.get());
            if (mode == std::string_view("delay") && !std::exchange(hasSlept, true)) {
                tellOfSleep(true);
                tellOfSleep(false);
            }
        }
        message = sd_bus_message_unref(message);
    }
    sd_bus_flush_close_unref(bus);
}

}  // namespace tovan
