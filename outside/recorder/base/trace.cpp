/*
 * Writes lines to stderr while an atomic flag is set, which it is not at the start; traceTrouble()
 * also calls reportTrouble(), whatever the flag says.
 */
#include "outside/recorder/base/trace.h"

#include <atomic>
#include <cstdio>
#include <string>

#include "platform/base/debug.h"

namespace tovan::recorder {

namespace {
std::atomic<bool> tracing = false;
}

void setTracing(bool on) {
    tracing = on;
}

void trace(std::string_view who, std::string_view what) {
    // The lengths go along because a string_view need not end with a zero.
    if (tracing)
        std::fprintf(stderr, "recorder: %.*s: %.*s\n", static_cast<int>(who.size()), who.data(),
                     static_cast<int>(what.size()), what.data());
}

void traceTrouble(std::string_view who, std::string_view what) {
    trace(who, what);
    reportTrouble(std::string(who) + ": " + std::string(what));
}

}  // namespace tovan::recorder
