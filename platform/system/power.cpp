#include "platform/system/power.h"

#include <fcntl.h>
#include <systemd/sd-bus.h>

#include <cstring>
#include <iostream>
#include <memory>

#include "platform/system/descriptor.h"

namespace tovan {
namespace {

/// What the system's login manager hands out: the machine stays awake until it is closed.
Descriptor stayAwake() {
    sd_bus* connection = nullptr;
    sd_bus_message* reply = nullptr;
    sd_bus_error error = SD_BUS_ERROR_NULL;
    int given = -1;
    int result = sd_bus_open_system(&connection);
    if (result >= 0) {
        result = sd_bus_call_method(connection, "org.freedesktop.login1", "/org/freedesktop/login1",
                                    "org.freedesktop.login1.Manager", "Inhibit", &error, &reply,
                                    "ssss", "sleep:idle", "Mavelin", "A disc is in use", "block");
    }
    if (result >= 0) result = sd_bus_message_read(reply, "h", &given);
    // The descriptor in the reply goes with it.
    Descriptor lock(result < 0 ? -1 : fcntl(given, F_DUPFD_CLOEXEC, 0));
    if (!lock) {
        std::cerr << "power: the machine may fall asleep: "
                  << (error.message ? error.message : std::strerror(-result)) << std::endl;
    }
    sd_bus_error_free(&error);
    sd_bus_message_unref(reply);
    sd_bus_flush_close_unref(connection);
    return lock;
}

}  // namespace

DWORD SetThreadExecutionState(DWORD state) {
    thread_local Descriptor lock;
    const DWORD before = lock ? ES_CONTINUOUS | ES_SYSTEM_REQUIRED : ES_CONTINUOUS;
    if (!(state & ES_CONTINUOUS)) return before;
    if (!(state & ES_SYSTEM_REQUIRED)) {
        lock = Descriptor();
    } else if (!lock) {
        lock = stayAwake();
        if (!lock) return 0;
    }
    return before;
}

}  // namespace tovan
