#pragma once

#include <atomic>
#include <optional>

#include "platform/testing/system_bus.h"

namespace tovan {

/// Stands in for the system's login manager. Who only wants to delay the sleep sees the machine
/// fall asleep and wake up at once.
class LoginManager {
  public:
    LoginManager();

    /// Ends the stand-in; whether nobody holds the lock that was handed out.
    bool released();

  private:
    void answer(sd_bus_message* call);

    Descriptor watched_;
    Descriptor lock_;
    std::atomic<bool> hasSlept_ = false;
    std::optional<SystemBusStandIn> bus_;
};

}  // namespace tovan
