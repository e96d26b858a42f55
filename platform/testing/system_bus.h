#pragma once

#include <systemd/sd-bus.h>

#include <functional>
#include <thread>

#include "platform/system/descriptor.h"

namespace tovan {

/// Stands in for the system's D-Bus and the services on it.
class SystemBusStandIn {
  public:
    /// Gets the calls that are meant for a service, on a thread for each caller.
    using Service = std::function<void(sd_bus_message* call)>;

    explicit SystemBusStandIn(Service service);
    /// Waits until the callers have closed their connections.
    ~SystemBusStandIn();

  private:
    void serve(int caller) const;

    const Service service_;
    Descriptor listening_;
    std::jthread accepting_;
};

}  // namespace tovan
