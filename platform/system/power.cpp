#include "platform/system/power.h"

#include <cerrno>
#include <cstring>
#include <iostream>

#include "platform/system/login_manager.h"

namespace tovan {
namespace {

Descriptor stayAwake() {
    const SystemBus bus = openSystemBus();
    Descriptor lock;
    if (bus) lock = keepAwake(bus.get(), "sleep:idle", "A disc is in use", "block");
    if (!lock) {
        std::cerr << "power: the machine may fall asleep: " << std::strerror(errno) << std::endl;
    }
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
