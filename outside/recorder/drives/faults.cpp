/*
 * Makes a simulated recorder slow, stuck or faulty in the ways that a test has set. The other
 * methods work on the one copy of the settings that set() replaces, and each access takes the
 * mutex for itself. So a wait sleeps without the lock, and another thread can end it through
 * set(). Limits counted in blocks are used up as writing and reading go on, and discGoneAfter is
 * shared by both.
 */
#include "outside/recorder/drives/faults.h"

#include <algorithm>
#include <thread>

#include "outside/recorder/base/failure.h"
#include "platform/system/paths.h"

namespace tovan::recorder {

namespace {

constexpr Sense kWriteError{0x2A, 3, 0x0C, 0};
constexpr Sense kReadError{0x28, 3, 0x11, 0};
constexpr Sense kNoMedium{0x2A, 2, 0x3A, 0};

}  // namespace

void Faults::set(const SimulatedFaults& faults) {
    std::scoped_lock lock(changing_);
    faults_ = faults;
}

SimulatedFaults Faults::get() const {
    std::scoped_lock lock(changing_);
    return faults_;
}

// Each call that answers false uses up one slow start: with slowStarts at 2, two calls say false
// and the third says true.
bool Faults::isReady() {
    std::scoped_lock lock(changing_);
    return faults_.slowStarts <= 0 || --faults_.slowStarts < 0;
}

/// False when no more than `left` may pass, and these blocks are beyond it.
bool Faults::uses(std::int64_t SimulatedFaults::*left, std::uint32_t blocks) {
    // A negative limit stands for none. Blocks pass together or not at all, and a refusal takes
    // nothing: with 10 left, 16 are refused, and 8 may still pass and leave 2.
    std::scoped_lock lock(changing_);
    std::int64_t& allowed = faults_.*left;
    if (allowed < 0) return true;
    if (allowed < blocks) return false;
    allowed -= blocks;
    return true;
}

// Ends when set() has made enough room or a stop is requested. The blocks are tried first, so
// those that fit pass even after a stop.
void Faults::stall(std::int64_t SimulatedFaults::*left, std::uint32_t blocks,
                   const std::stop_token& stop) {
    while (!uses(left, blocks)) {
        if (stop.stop_requested()) throw Failure(Result::cancelled);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

// The limits are checked in this order, and one that lets the blocks pass has already counted them
// when a later one throws.
void Faults::beforeWriting(std::uint32_t blocks, Family family, const Progress& progress) {
    if (!uses(&SimulatedFaults::writeErrorAfter, blocks))
        throw Failure(Result::writeFailed, "simulated", kWriteError);
    if (!uses(&SimulatedFaults::discGoneAfter, blocks))
        throw Failure(Result::discGone, "simulated", kNoMedium);
    stall(&SimulatedFaults::stallsAfter, blocks, progress.stopToken());
    const int speed = get().speed;
    if (speed <= 0) return;
    using Seconds = std::chrono::duration<double>;
    constexpr Seconds kStep(0.02);
    // Speed is in hundredths of blocksPerSecond(): at 200, the blocks take half the time that they
    // take at 100.
    Seconds left(100.0 * blocks / speed / blocksPerSecond(family));
    // Slept in steps of 20 ms, so that a cancelled job need not wait for the whole run.
    for (; left > Seconds(0); left -= kStep) {
        progress.throwIfCancelled();
        std::this_thread::sleep_for(std::min(kStep, left));
    }
}

void Faults::awaitOther(Progress& progress) const {
    if (!get().otherWrites) return;
    // The stage changes only if there is something to wait for.
    progress.begin(Stage::waiting, 0);
    while (get().otherWrites) {
        progress.throwIfCancelled();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    progress.begin(Stage::preparing, 0);
}

// Takes no stop token: only a set() that clears closesForEver ends it.
void Faults::whileClosing() const {
    while (get().closesForEver) std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

void Faults::beforeReading(std::uint32_t blocks, const std::stop_token& stop) {
    stall(&SimulatedFaults::readStallsAfter, blocks, stop);
    if (!uses(&SimulatedFaults::discGoneAfter, blocks))
        throw Failure::whileReading(Result::discGone, "simulated", kNoMedium);
    if (!uses(&SimulatedFaults::readErrorAfter, blocks))
        throw Failure::whileReading(Result::readFailed, "simulated", kReadError);
}

void Faults::beforeLooking(const std::filesystem::path& image) const {
    // The folder is fetched anew each time, so a set() with another one wakes whoever waits here.
    // An empty path never waits.
    while (!image.empty() && image.parent_path() == toHostPath(get().sleepingFolder))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

}  // namespace tovan::recorder
