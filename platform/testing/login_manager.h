#pragma once

#include <thread>

#include "platform/system/descriptor.h"

namespace tovan {

/// Stands in for the system's message bus and its login manager, for one caller. Who only wants to
/// delay the sleep sees the machine fall asleep and wake up at once.
class LoginManager {
  public:
    LoginManager();

    /// Ends the stand-in; whether nobody holds the lock that was handed out.
    bool released();

  private:
    void serve();

    Descriptor listening_;
    Descriptor watched_;
    Descriptor lock_;
    std::jthread thread_;
};

}  // namespace tovan
