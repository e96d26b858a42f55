#include "platform/window/desktop.h"

#include <atomic>

#include "platform/window/internal/window_thread.h"
#include "platform/window/memory_desktop.h"

namespace tovan {

namespace {

std::atomic<Desktop*> current;
std::atomic<Desktop*> standIn;

}  // namespace

Desktop& desktop() {
    if (Desktop* set = current) return *set;
    // Never destroyed: threads may end after main. It sets itself.
    static auto* const memory = new MemoryDesktop;
    standIn = memory;
    return *memory;
}

bool hasDesktop() {
    const Desktop* set = current;
    return set && set != standIn;
}

Desktop* setDesktop(Desktop* desktop) {
    setCursorDisplay(chooseCursor);
    return current.exchange(desktop);
}

}  // namespace tovan
