/*
 * Plays a bus daemon on a Unix socket and points DBUS_SYSTEM_BUS_ADDRESS at it. One thread accepts
 * connections and gives each its own thread in serve(), which handles the greeting itself and
 * passes other messages to the service.
 */
#include "platform/testing/system_bus.h"

#include <sys/socket.h>
#include <sys/un.h>

#include <cstdlib>
#include <string>
#include <vector>

namespace tovan {

SystemBusStandIn::SystemBusStandIn(Service service)
    : service_(std::move(service)), listening_(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    const std::string path = std::string(std::getenv("XDG_RUNTIME_DIR")) + "/bus";
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    unlink(path.c_str());
    bind(listening_.get(), reinterpret_cast<sockaddr*>(&address), sizeof address);
    listen(listening_.get(), SOMAXCONN);
    setenv("DBUS_SYSTEM_BUS_ADDRESS", ("unix:path=" + path).c_str(), 1);
    accepting_ = std::jthread([this] {
        // Destroyed when the loop ends, which joins the thread of each caller.
        std::vector<std::jthread> callers;
        for (int caller; (caller = accept(listening_.get(), nullptr, nullptr)) >= 0;)
            callers.emplace_back([this, caller] { serve(caller); });
    });
}

SystemBusStandIn::~SystemBusStandIn() {
    // Makes the blocked accept() fail, which ends the loop; accepting_ is the last member, so it
    // is joined before the socket and the service go.
    shutdown(listening_.get(), SHUT_RDWR);
}

void SystemBusStandIn::serve(int caller) const {
    sd_bus* bus = nullptr;
    sd_bus_new(&bus);
    sd_bus_set_fd(bus, caller, caller);
    sd_bus_set_server(bus, 1, SD_ID128_MAKE(1, 2, 3, 4, 5, 6, 7, 8, 9, a, b, c, d, e, f, 0));
    sd_bus_set_anonymous(bus, 1);
    sd_bus_negotiate_fds(bus, 1);
    sd_bus_start(bus);
    // Ends with a negative result, as when the caller has disconnected.
    for (sd_bus_message* message = nullptr; sd_bus_process(bus, &message) >= 0;) {
        if (!message) {
            sd_bus_wait(bus, UINT64_MAX);
        } else if (sd_bus_message_is_method_call(message, nullptr, "Hello")) {
            sd_bus_reply_method_return(message, "s", ":1.1");
        } else if (sd_bus_message_is_method_call(message, nullptr, "AddMatch")) {
            sd_bus_reply_method_return(message, "");
        } else {
            service_(message);
        }
        message = sd_bus_message_unref(message);
    }
    sd_bus_flush_close_unref(bus);
}

}  // namespace tovan
