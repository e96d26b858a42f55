#pragma once

#include <systemd/sd-bus.h>

#include <memory>

#include "platform/system/descriptor.h"

/// logind, the service on the system's D-Bus that puts the machine to sleep.
namespace tovan {

struct BusObject {
    const char* name;
    const char* path;
    const char* interface;
};
inline constexpr BusObject kLoginManager{"org.freedesktop.login1", "/org/freedesktop/login1",
                                         "org.freedesktop.login1.Manager"};

struct BusCloser {
    void operator()(sd_bus* bus) const { sd_bus_flush_close_unref(bus); }
};
using SystemBus = std::unique_ptr<sd_bus, BusCloser>;

// Both leave the reason in errno when there is none.
SystemBus openSystemBus();
/// As long as this is open, the machine stays awake ("block"), or waits a few seconds before it
/// falls asleep ("delay"). `what` names "sleep", "idle" or both, parted by a colon.
Descriptor keepAwake(sd_bus* bus, const char* what, const char* why, const char* mode);

}  // namespace tovan
