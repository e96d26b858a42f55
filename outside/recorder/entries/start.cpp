#include "outside/recorder/base/trace.h"
#include "outside/recorder/entries/exports.h"
#include "outside/recorder/entries/state.h"

/// Start and stop. Several users of one process share the library, and each starts and stops it.

namespace tovan::recorder {

namespace {

constexpr int kByCommands = 86;

std::mutex starting;
int users = 0;
std::unique_ptr<State> current;

}  // namespace

State& state() {
    if (!current) throw Failure(Result::invalid, "the library is not started");
    return *current;
}

ToolkitResult entries::start(int, int) {
    std::scoped_lock lock(starting);
    try {
        if (!current) current = std::make_unique<State>();
    } catch (const std::exception& error) {
        traceTrouble("start", error.what());
        current.reset();
        return ToolkitResult::failed;
    }
    ++users;
    return ToolkitResult::done;
}

ToolkitResult entries::stop() {
    std::scoped_lock lock(starting);
    if (users == 0) return ToolkitResult::notStarted;
    if (--users > 0) return ToolkitResult::done;
    current->jobs.clear();
    current->units.clear();
    current.reset();
    return ToolkitResult::done;
}

ToolkitResult entries::trace(int level, int, int) {
    setTracing(level > 0);
    return ToolkitResult::done;
}

int entries::driverType(int, int) {
    return kByCommands;
}

ToolkitResult entries::showSimulated(int shown) {
    return valueOr(ToolkitResult::notStarted, [&] {
        state().units.showSimulated(shown != 0);
        return ToolkitResult::done;
    });
}

}  // namespace tovan::recorder
