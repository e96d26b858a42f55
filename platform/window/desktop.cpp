#include "platform/window/desktop.h"

#include <atomic>

#include "platform/window/memory_desktop.h"
#include "platform/window/window_thread.h"

namespace tovan {

namespace {

std::atomic<Desktop*> current;

}  // namespace

Desktop& desktop() {
    if (Desktop* set = current) return *set;
    // Never destroyed: threads may end after main. It sets itself.
    static auto* const memory = new MemoryDesktop;
    return *memory;
}

Desktop* setDesktop(Desktop* desktop) {
    setCursorDisplay(chooseCursor);
    return current.exchange(desktop);
}

}  // namespace tovan
