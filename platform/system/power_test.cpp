#include "platform/system/power.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <systemd/sd-bus.h>

#include <cstdlib>
#include <thread>

#include "platform/system/descriptor.h"

namespace tovan {
namespace {

constexpr DWORD kAwake = ES_CONTINUOUS | ES_SYSTEM_REQUIRED;

/// Stands in for the system's message bus and its login manager, for one caller.
class LoginManager {
  public:
    LoginManager() : listening_(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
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

    /// Whether nobody holds the lock that was handed out.
    bool released() {
        thread_ = {};
        lock_ = Descriptor();
        pollfd state{.fd = watched_.get(), .events = 0, .revents = 0};
        return poll(&state, 1, 0) == 1 && (state.revents & POLLHUP);
    }

  private:
    void serve() {
        sd_bus* bus = nullptr;
        sd_bus_new(&bus);
        const int caller = accept(listening_.get(), nullptr, nullptr);
        sd_bus_set_fd(bus, caller, caller);
        sd_bus_set_server(bus, 1, SD_ID128_MAKE(1, 2, 3, 4, 5, 6, 7, 8, 9, a, b, c, d, e, f, 0));
        sd_bus_set_anonymous(bus, 1);
        sd_bus_negotiate_fds(bus, 1);
        sd_bus_start(bus);
        for (sd_bus_message* message = nullptr; sd_bus_process(bus, &message) >= 0;) {
            if (!message) {
                sd_bus_wait(bus, UINT64_MAX);
            } else if (sd_bus_message_is_method_call(message, nullptr, "Hello")) {
                sd_bus_reply_method_return(message, "s", ":1.1");
            } else if (sd_bus_message_is_method_call(message, nullptr, "Inhibit")) {
                sd_bus_reply_method_return(message, "h", lock_.get());
            }
            message = sd_bus_message_unref(message);
        }
        sd_bus_flush_close_unref(bus);
    }

    Descriptor listening_;
    Descriptor watched_;
    Descriptor lock_;
    std::jthread thread_;
};

TEST(Power, KeepsTheMachineAwakeUntilItIsToldOtherwise) {
    LoginManager manager;
    EXPECT_EQ(SetThreadExecutionState(kAwake), ES_CONTINUOUS);
    EXPECT_EQ(SetThreadExecutionState(kAwake), kAwake);
    EXPECT_FALSE(manager.released());
    EXPECT_EQ(SetThreadExecutionState(ES_CONTINUOUS), kAwake);
    EXPECT_TRUE(manager.released());
}

TEST(Power, SaysWhenTheMachineMayFallAsleep) {
    setenv("DBUS_SYSTEM_BUS_ADDRESS", "unix:path=/nowhere", 1);
    EXPECT_EQ(SetThreadExecutionState(kAwake), 0u);
}

}  // namespace
}  // namespace tovan
