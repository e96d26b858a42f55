#include "platform/system/power.h"

#include <cerrno>
#include <cstring>
#include <iostream>

#include "platform/system/login_manager.h"

namespace tovan {

SleepInhibitor::SleepInhibitor() {
    const SystemBus bus = openSystemBus();
    if (!bus) return;
    lock_ = keepAwake(bus.get(), "sleep:idle", "A disc is in use", "block");
    // The bus says this of a service that is not there. What is not there suspends nothing either.
    if (!lock_ && errno != EHOSTUNREACH) {
        std::cerr << "power: the machine may fall asleep: " << std::strerror(errno) << std::endl;
    }
}

}  // namespace tovan
