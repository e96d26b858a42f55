#include "outside/recorder/base/trace.h"
#include "outside/recorder/entries/exports.h"
#include "outside/recorder/entries/state.h"

/// Start and stop. Several users of one process share the library, and each starts and stops it.

namespace tovan::recorder {

namespace {

constexpr int kByCommands = 86;

std::mutex starting;
int users = 0;
std::atomic<std::shared_ptr<State>> current;

}  // namespace

std::shared_ptr<State> state() {
    std::shared_ptr<State> now = current;
    if (!now) throw Failure(Result::invalid, "the library is not started");
    return now;
}

ToolkitResult entries::start(int, int) {
    std::scoped_lock lock(starting);
    try {
        if (!current.load()) current = std::make_shared<State>();
    } catch (const std::exception& error) {
        traceTrouble("start", error.what());
        return ToolkitResult::failed;
    }
    ++users;
    return ToolkitResult::done;
}

ToolkitResult entries::stop() {
    std::scoped_lock lock(starting);
    if (users == 0) return ToolkitResult::notStarted;
    if (--users > 0) return ToolkitResult::done;
    const std::shared_ptr<State> last = current;
    last->jobs.clear();
    // Readers and catalogs that continue a disc have units, which are closed before the library
    // goes.
    last->readers.clear();
    last->catalogs.clear();
    last->units.clear();
    current.store(nullptr);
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
        state()->units.showSimulated(shown != 0);
        return ToolkitResult::done;
    });
}

}  // namespace tovan::recorder
