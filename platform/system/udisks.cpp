/*
 * Unmounts through a blocking D-Bus call on the system bus, for the object named after the device
 * file: "/dev/sr0" becomes ".../block_devices/sr0".
 */
#include "platform/system/udisks.h"

#include <cerrno>
#include <filesystem>

#include "platform/system/login_manager.h"

namespace tovan {

bool unmountDevice(const std::string& device) {
    const SystemBus bus = openSystemBus();
    if (!bus) return false;
    const std::string object = "/org/freedesktop/UDisks2/block_devices/" +
                               std::filesystem::path(device).filename().native();
    // An empty "a{sv}" is passed as its count alone, with no entries after it.
    constexpr int kOptions = 0;
    const int result = sd_bus_call_method(bus.get(), "org.freedesktop.UDisks2", object.c_str(),
                                          "org.freedesktop.UDisks2.Filesystem", "Unmount", nullptr,
                                          nullptr, "a{sv}", kOptions);
    // sd-bus returns the negated error number.
    if (result < 0) errno = -result;
    return result >= 0;
}

}  // namespace tovan
