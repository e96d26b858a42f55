/*
 * Opens the system's D-Bus and asks logind for a lock against sleep, which lasts as long as the
 * returned descriptor is open. Failures of sd-bus come as negative errno values and are turned
 * round for errno.
 */
#include "platform/system/login_manager.h"

#include <fcntl.h>

#include <cerrno>

namespace tovan {

SystemBus openSystemBus() {
    sd_bus* bus = nullptr;
    const int result = sd_bus_open_system(&bus);
    if (result < 0) errno = -result;
    return SystemBus(bus);
}

Descriptor keepAwake(sd_bus* bus, const char* what, const char* why, const char* mode) {
    sd_bus_message* reply = nullptr;
    int given = -1;
    int result =
        sd_bus_call_method(bus, kLoginManager.name, kLoginManager.path, kLoginManager.interface,
                           "Inhibit", nullptr, &reply, "ssss", what, "Mavelin", why, mode);
    if (result >= 0) result = sd_bus_message_read(reply, "h", &given);
    // The descriptor in the reply goes with it.
    Descriptor lock(result < 0 ? -1 : fcntl(given, F_DUPFD_CLOEXEC, 0));
    sd_bus_message_unref(reply);
    // Set after the reply is released, so that the release cannot overwrite it.
    if (result < 0) errno = -result;
    return lock;
}

}  // namespace tovan
