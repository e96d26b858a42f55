#include "outside/recorder/base/trace.h"

#include <atomic>
#include <cstdio>

namespace tovan::recorder {

namespace {
std::atomic<bool> tracing = false;
}

void setTracing(bool on) {
    tracing = on;
}

void trace(std::string_view who, std::string_view what) {
    if (tracing)
        std::fprintf(stderr, "recorder: %.*s: %.*s\n", static_cast<int>(who.size()), who.data(),
                     static_cast<int>(what.size()), what.data());
}

}  // namespace tovan::recorder
